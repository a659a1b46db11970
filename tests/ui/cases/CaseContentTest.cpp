// The popup that shows what a case contains, and offers ways to open it.
#include "game/data/sheets/common/CurrencyRewards.h"
#include "game/data/sheets/common/Settings.h"
#include "game/meta/cases/PendingRewards.h"
#include "game/meta/cases/RewardData.h"
#include "game/profile/UserSettingsData.h"
#include "game/profile/UserTutorialData.h"
#include "game/services/AdsManager.h"
#include "tests/ui/cases/CaseOwner.h"
#include "toolkit/framework/MessagePopup.h"
#include "ui/cases/CaseContentPopup.h"

using namespace engine;
using namespace world;
using UI::Popups::CaseContentPopup;

namespace {

// Gives the popup a second to appear and adjust its buttons. A test that has to act before this
// calls ShowCaseContentPopup itself.
Ref<CaseContentPopup> OpenContents(int slot) {
  const auto popup = CaseContentPopup::ShowCaseContentPopup(slot);
  Play(1);
  return popup;
}

// The parts of the popup that tests look for:
//   StartButton     begins the wait
//   OpenButton      opens the case at once for gold
//   FreeButton      the same in the tutorial, for free
//   WatchAdButton   shortens the wait by an advert
//   Other           says that another case is being unlocked
bool Shows(Ref<CaseContentPopup> popup, const char* part) { return popup->object->FindDescendant(part)->IsActive(); }

// ---- the tutorial

// The first case of a new player, in slot 0.
struct FirstCase : CaseOwner {
  // The tutorial has to be at the step of opening a case before the popup is created, so that the
  // popup offers what belongs to this step.
  FirstCase() {
    SignIn();
    Storage::User().TutorialData().SetTutorialProgress(Tutorial::VersusRace1, VersusStep::OpenCase);
    Win(Data_Common::SlotCases().Tutorial_Versus_Step1());
    PutNextCaseInSlot();
  }
};

TEST_F(FirstCase, ShowsNoChancesSinceAllItsCardsAreForOneCar) {
  const auto popup = OpenContents(0);
  ASSERT_TRUE(popup);
  EXPECT_FALSE(Shows(popup, "ChanceOfContainer"));
}

TEST_F(FirstCase, OpensForFreeOnceItsWaitHasBegun) {
  // Noted to show that opening costs nothing. The case may itself contain gold, so the check at
  // the end allows for more.
  const int gold = Storage::User().Gold();
  const auto popup = CaseContentPopup::ShowCaseContentPopup(0);
  ASSERT_TRUE(popup);
  // The tutorial moves the button that it highlights out of the popup, so the test looks for both buttons before.
  const Ref<SceneObject> startButton = popup->object->FindDescendant("StartButton");
  // Found by reference now, and so still reachable after the tutorial has moved it elsewhere.
  const Ref<SceneObject> freeButton = popup->object->FindDescendant("FreeButton");
  Play(1);
  EXPECT_TRUE(startButton->IsActive());
  EXPECT_FALSE(freeButton->IsActive());

  // The popup stays open here and exchanges its button once the wait has begun.
  popup->OnStartUnlockCaseClicked();
  ASSERT_TRUE(Await([&] { return freeButton->IsActive(); }));
  EXPECT_FALSE(startButton->IsActive());
  Play(1);

  popup->Tutorial_OnOpenFreeClicked();
  EXPECT_TRUE(Await([&] { return !popup; }));
  EXPECT_FALSE(Cases().IsSlotFilled(0));
  EXPECT_GE(Storage::User().Gold(), gold);
  EXPECT_TRUE(Storage::User().TutorialData().IsTutorialCompleted(Tutorial::VersusRace1));
}

// Puts the player into the second tutorial, with the first one completed. Unlike the first case,
// this one closes its popup when the wait begins, so the popup has to be opened twice.
TEST_F(CaseOwner, TheSecondCaseHasToUnlockButCanBeOpenedForFree) {
  SignIn();
  UserTutorialData& tutorials = Storage::User().TutorialData();
  tutorials.SetTutorialComplete(Tutorial::VersusRace1);
  tutorials.SetTutorialProgress(Tutorial::VersusRace2, VersusStep::OpenCase);
  Win(Data_Common::SlotCases().Tutorial_Versus_Step2());
  PutNextCaseInSlot();

  const auto lockedCase = OpenContents(0);
  ASSERT_TRUE(lockedCase);
  lockedCase->OnStartUnlockCaseClicked();
  // Waits for both, because the case must be unlocking before the popup is opened again.
  ASSERT_TRUE(Await([&] { return !lockedCase && Cases().IsSlotActive(0); }));
  CloseAllPopups();

  const auto unlockingCase = OpenContents(0);
  ASSERT_TRUE(unlockingCase);
  unlockingCase->Tutorial_OnOpenFreeClicked();
  EXPECT_TRUE(Await([&] { return !unlockingCase; }));
  EXPECT_TRUE(tutorials.IsTutorialCompleted(Tutorial::VersusRace2));
  // Completing this tutorial starts the next one.
  EXPECT_TRUE(tutorials.IsTutorialInProgress(Tutorial::EndlessTakedown));
}

// ---- contents and remaining time

// A rare case, won in the fifth league, in slot 0.
struct CaseOfFifthLeague : CaseOwner {
  // Kept to compare the popup with the values of the row, which don't include the league's bonus.
  const Row<DCase> won = Data_Common::SlotCases().Rare();
  CaseOfFifthLeague() {
    SignIn();
    Win(won, "Versus_4p_League05");
    PutNextCaseInSlot();
  }
};

TEST_F(CaseOfFifthLeague, ShowsItsCardsIncludingTheLeagueBonus) {
  const auto popup = OpenContents(0);
  ASSERT_TRUE(popup);
  const auto pendingCase = Cases().GetSlotCase(0);
  // Generates the rewards, so that the cards can be counted one reward at a time.
  pendingCase->GenerateCaseRewards();
  int cards = 0;
  // A case also holds rewards that aren't cards, such as cash; cards are those whose reward is a
  // car.
  for (auto& [reward, amount] : pendingCase->GeneratedRewardData->AllRewards())
    if (dynamic_cast<DCar*>(reward.Get())) cards += amount;
  // Makes sure that there is a bonus at all. Without it, the next check would also pass if both
  // numbers lacked the bonus.
  EXPECT_GT(cards, won->totalCards) << "the bonus is missing";
  EXPECT_EQ(TextOf(popup->object, "Cards/Amount"), "x" + std::to_string(cards));
}

// The expected texts follow from the row Rare of SlotCases.tsv.
TEST_F(CaseOfFifthLeague, ShowsItsCashRaritiesAndWaitingTime) {
  const auto popup = OpenContents(0);
  ASSERT_TRUE(popup);
  // Other texts in the popup are ignored, so new ones don't break the test.
  EXPECT_THAT(Texts(popup->object), testing::IsSupersetOf({"1,000+", "x5", "Rares", "Chance of", "Epic", "Unlocking takes", "6H"}));
}

TEST_F(CaseOfFifthLeague, ShowsItsLeagueAndTimeInTheSlot) {
  // The case is still locked here, so the slot shows the whole waiting time and no countdown.
  const Ref<CaseSlot> slot = ShowSlot(0);
  EXPECT_TRUE(slot->object->FindDescendant("League")->IsActive());
  EXPECT_THAT(TextOf(slot->object, "League"), testing::HasSubstr("5"));
  EXPECT_THAT(Texts(slot->object), testing::Contains("<b>6</b>H"));
}

TEST_F(CaseOfFifthLeague, ShowsTheRemainingTimeWhileItUnlocks) {
  StartUnlocking(0);
  const std::vector<std::string> texts = Texts(ShowSlot(0)->object);
  EXPECT_THAT(texts, testing::Contains("Speed Up"));
  // The countdown starts at 6 hours, shown as 06 and 00, and the first second that passes turns it
  // into 05 and 59.
  const auto isSixHours = testing::AnyOf("<b>06</b>H <b>00</b>M", "<b>05</b>H <b>59</b>M");  // a second may have passed
  EXPECT_THAT(texts, testing::Contains(isSixHours));
}

// ---- waiting

TEST_F(UnlockingCase, KeepsTheOthersLocked) {
  // Slot 0 is unlocking, so the case in slot 1 has to wait.
  const auto other = OpenContents(1);
  EXPECT_TRUE(Shows(other, "Other"));
  EXPECT_FALSE(Shows(other, "StartButton")) << "two cases can unlock at the same time";
}

// The popup of the other case stays open while the first one becomes ready, so it has to exchange
// its buttons by itself.
TEST_F(UnlockingCase, LetsThePlayerStartTheNextOneInsteadOfPayingWhenItIsReady) {
  const auto other = OpenContents(1);
  ASSERT_TRUE(Shows(other, "OpenButton"));
  FinishUnlocking();
  EXPECT_TRUE(Await([&] { return Shows(other, "StartButton") && !Shows(other, "OpenButton"); }));
}

// Here the popup belongs to the case that becomes ready, and has nothing left to offer.
TEST_F(UnlockingCase, ClosesItsPopupWhenItIsReady) {
  const auto popup = OpenContents(0);
  ASSERT_TRUE(popup);
  FinishUnlocking();
  EXPECT_TRUE(Await([&] { return !popup; })) << "the popup offers to speed up a case that is ready";
}

// Changes the consent to the terms, on which the offer of adverts depends. The second flag stays
// true, so the two settings differ in one value.
void SetConsentToAdverts(bool hasConsented) {
  AwaitSuccess([=](auto answer) {
    Storage::User().SettingsData().SetGDPRConsent({.hasConsentedTerms = hasConsented, .hasSeenUnderageShopMessage = true}, answer);
  });
}

TEST_F(UnlockingCase, OffersAnAdvertOnlyWithThePlayersConsent) {
  // With adverts available in both rounds, consent is all that differs.
  AdsManager::Init();
  for (const bool hasConsented : {false, true}) {
    SetConsentToAdverts(hasConsented);
    EXPECT_EQ(Shows(OpenContents(0), "WatchAdButton"), hasConsented);
    // The next round needs a new popup, created with the changed consent.
    CloseAllPopups();
  }
}

TEST_F(UnlockingCase, IsReadySoonerAfterAnAdvert) {
  AdsManager::Init();
  SetConsentToAdverts(true);
  // Read before the advert, as the saving is the difference between two times at which the case is
  // ready.
  const int64_t timeBefore = Cases().GetTimeWhenSlotClaimable(0);
  const auto popup = OpenContents(0);
  popup->OnClickWatchAd();
  ASSERT_TRUE(Await([&] { return !popup; }));  // closes after the advert
  // The times are in ticks; dividing by the ticks of a second gives seconds.
  const double secondsSaved = double(timeBefore - Cases().GetTimeWhenSlotClaimable(0)) / Clock::TicksPerSecond;
  // The setting is in hours: a value of 0.5 would be 1800 s.
  const double secondsPerAdvert = Data_Common::Settings().Globals()->adTimeReduction * 3600;
  // Allows a minute of deviation.
  EXPECT_NEAR(secondsSaved, secondsPerAdvert, 60);
}

// ---- paying

TEST_F(UnlockingCase, CostsTheGoldThatTheButtonShows) {
  ChangeGold(1000);
  const int gold = Storage::User().Gold();
  const auto popup = OpenContents(0);
  // Read before the press, because the popup closes when the case opens.
  const std::string price = TextOf(popup->object, "OpenButton/Cost");
  popup->OnOpenNowClicked();
  ASSERT_TRUE(Await([] { return UIScreenManager::CurrentScreen() == UIScreenType::Rewards; }));
  EXPECT_FALSE(Cases().IsSlotFilled(0));
  const int goldInCase = PendingRewards::Current.rewards->GetCurrenyReward(Data_Common::CurrencyRewards().Gold()->id);
  // The gold in the case has already been credited, so it has to be added to see what was paid.
  // With 1000 before, 20 in the case and 900 after, the price was 1000 + 20 - 900 = 120.
  const int paid = gold + goldInCase - Storage::User().Gold();
  // The button shows the icon of the currency as a tag of the text, followed by the plain number.
  EXPECT_EQ(price, "<sprite name=Gold_Black> " + std::to_string(paid));
}

TEST_F(UnlockingCase, IsOpenedOnlyOnceHoweverOftenThePlayerPresses) {
  ChangeGold(1000);
  const auto popup = OpenContents(0);
  popup->OnOpenNowClicked();
  ASSERT_TRUE(Await([] { return UIScreenManager::CurrentScreen() == UIScreenType::Rewards; }));
  // Skipped if the popup has already gone, as there is nothing left to press.
  if (popup) popup->OnOpenNowClicked();  // the popup is fading out
  Play(.5);
  // An error would be reported to the player in a message.
  EXPECT_FALSE(popups->IsPopupOpen(UIPopupType::Message)) << "the second press causes an error";
}

TEST_F(UnlockingCase, LeadsToTheStoreAtEachAttemptWithoutGold) {
  // Takes away exactly what the player owns, so that any price is too high.
  ChangeGold(-Storage::User().Gold());
  Go(UIScreenType::Home);
  for (int attempt = 1; attempt <= 2; ++attempt) {  // the first attempt must leave nothing that blocks the second one
    SCOPED_TRACE(attempt);
    const auto popup = OpenContents(0);
    popup->OnOpenNowClicked();
    ASSERT_TRUE(Await([&] { return popups->IsPopupOpen(UIPopupType::Message); }, 5)) << "the player isn't asked";
    Play(1);
    // The second attempt starts from the store, so a popup or a lock left by the first one would
    // show there.
    popups->GetPopupInstance<UI::Popups::MessagePopup>(UIPopupType::Message)->OnConfirmPressed();  // goes to the store
    Play(1);
    EXPECT_FALSE(popup);
  }
}

}  // namespace
