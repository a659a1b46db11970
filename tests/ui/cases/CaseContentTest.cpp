#include "game/data/sheets/common/CurrencyRewards.h"
#include "game/meta/cases/PendingRewards.h"
#include "game/meta/cases/RewardData.h"
#include "game/profile/UserInventoryData.h"
#include "game/profile/UserSettingsData.h"
#include "game/profile/UserTutorialData.h"
#include "game/services/AdsManager.h"
#include "tests/ui/cases/CaseOwner.h"
#include "toolkit/framework/MessagePopup.h"
#include "ui/cases/CaseContentPopup.h"

using namespace engine;
using namespace world;
using UI::Popups::CaseContentPopup;

// Parts of the popup: StartButton begins the wait, OpenButton opens the case at once for gold, and Other says that another case is
// being unlocked.
static bool Shows(Ref<CaseContentPopup> popup, const char* part) { return popup->object->FindDescendant(part)->IsActive(); }

// ---- the tutorial

TEST_F(CaseOwner, TheFirstCaseOpensForFree) {
  SignIn();
  Storage::User().TutorialData().SetTutorialProgress(Tutorial::VersusRace1, VersusStep::OpenCase);
  Win(Data_Common::SlotCases().Tutorial_Versus_Step1());
  PutNextCaseInSlot();
  const int64_t gold = Storage::User().Gold();
  const auto popup = CaseContentPopup::ShowCaseContentPopup(0);
  ASSERT_TRUE(popup);
  const Ref<SceneObject> start = popup->object->FindDescendant("StartButton");
  const Ref<SceneObject> free = popup->object->FindDescendant("FreeButton");
  Play(1);
  EXPECT_TRUE(start->IsActive());
  EXPECT_FALSE(free->IsActive());
  EXPECT_FALSE(popup->object->FindDescendant("ChanceOfContainer")->IsActive())
      << "chances are shown, although all cards are for one car";
  popup->OnStartUnlockCaseClicked();
  EXPECT_TRUE(Await([&] { return free->IsActive(); }));
  EXPECT_FALSE(start->IsActive());
  Play(1);
  popup->Tutorial_OnOpenFreeClicked();
  EXPECT_TRUE(Await([&] { return !popup; }));
  EXPECT_TRUE(Storage::User().TutorialData().IsTutorialCompleted(Tutorial::VersusRace1));
  EXPECT_FALSE(Cases().IsSlotFilled(0));
  EXPECT_GE(Storage::User().Gold(), gold);
}

TEST_F(CaseOwner, TheSecondCaseHasToUnlockButCanBeOpenedForFree) {
  SignIn();
  Storage::User().TutorialData().SetTutorialComplete(Tutorial::VersusRace1);
  Storage::User().TutorialData().SetTutorialProgress(Tutorial::VersusRace2, VersusStep::OpenCase);
  Win(Data_Common::SlotCases().Tutorial_Versus_Step2());
  PutNextCaseInSlot();
  const auto openPopup = [] {
    CloseAllPopups();
    const auto popup = CaseContentPopup::ShowCaseContentPopup(0);
    Play(1);
    return popup;
  };
  const auto lockedCase = openPopup();
  ASSERT_TRUE(lockedCase);
  lockedCase->OnStartUnlockCaseClicked();
  EXPECT_TRUE(Await([&] { return !lockedCase && Cases().IsSlotActive(0); }));
  const auto unlockingCase = openPopup();
  unlockingCase->Tutorial_OnOpenFreeClicked();
  EXPECT_TRUE(Await([&] { return !unlockingCase; }));
  EXPECT_TRUE(Storage::User().TutorialData().IsTutorialCompleted(Tutorial::VersusRace2));
  EXPECT_TRUE(Storage::User().TutorialData().IsTutorialInProgress(Tutorial::EndlessTakedown));
}

// ---- contents and remaining time

// A rare case, won in the fifth league, in the first slot.
struct CaseOfFifthLeague : CaseOwner {
  const Row<DCase> won = Data_Common::SlotCases().Rare();
  CaseOfFifthLeague() {
    SignIn();
    Win(won, "Versus_4p_League05");
    PutNextCaseInSlot();
  }
  Ref<CaseSlot> ShowSlot() {
    const Ref<CaseSlot> slot = Create<CaseSlot>("home/case-slot");
    slot->SetSlot(0);
    Frames(2);
    return slot;
  }
};

TEST_F(CaseOfFifthLeague, ShowsItsCardsIncludingTheLeagueBonus) {
  const auto popup = CaseContentPopup::ShowCaseContentPopup(0);
  ASSERT_TRUE(popup);
  const auto pendingCase = Cases().GetSlotCase(0);
  pendingCase->GenerateCaseRewards();
  int cards = 0;
  for (auto& [reward, amount] : pendingCase->GeneratedRewardData->AllRewards())
    if (dynamic_cast<DCar*>(reward.Get())) cards += amount;
  EXPECT_GT(cards, won->totalCards);
  EXPECT_EQ(popup->object->FindDescendant("Cards/Amount")->Get<TextLabel>()->Text(), "x" + std::to_string(cards));
  // The other texts follow from the row Rare of SlotCases.tsv.
  EXPECT_THAT(Texts(popup->object), testing::IsSupersetOf({"1,000+", "x5", "Rares", "Chance of", "Epic", "Unlocking takes", "6H"}));
}

TEST_F(CaseOfFifthLeague, ShowsItsLeagueAndTimeInTheSlot) {
  const Ref<CaseSlot> slot = ShowSlot();
  const Ref<TextLabel> league = slot->object->FindDescendant("League")->Get<TextLabel>();
  EXPECT_TRUE(league->object->IsActive());
  EXPECT_THAT(league->Text(), testing::HasSubstr("5"));
  EXPECT_THAT(Texts(slot->object), testing::Contains("<b>6</b>H"));
}

TEST_F(CaseOfFifthLeague, ShowsTheRemainingTimeWhileItUnlocks) {
  StartUnlocking(0);
  const std::vector<std::string> texts = Texts(ShowSlot()->object);
  EXPECT_THAT(texts, testing::Contains("Speed Up"));
  EXPECT_THAT(texts, testing::Contains(testing::AnyOf("<b>06</b>H <b>00</b>M", "<b>05</b>H <b>59</b>M")))
      << "a second may have passed";
}

// ---- starting and opening

TEST_F(CaseOwner, PayingIsNotOfferedForACaseThatCanBeStarted) {
  SignIn();
  FillSlots();
  StartUnlocking(0);
  const auto popup = CaseContentPopup::ShowCaseContentPopup(1);
  Play(1);
  ASSERT_TRUE(Shows(popup, "OpenButton"));
  ASSERT_FALSE(Shows(popup, "StartButton"));
  SetTime(Cases().GetTimeWhenSlotClaimable(0));
  EXPECT_TRUE(Await([&] { return Shows(popup, "StartButton") && !Shows(popup, "OpenButton"); }))
      << "the first case is ready, but the second can't be started";
}

TEST_F(CaseOwner, AdvertsShortenTheWaitOnlyWithThePlayersConsent) {
  SignIn();
  FillSlots();
  StartUnlocking(0);
  AdsManager::Init();
  const auto other = CaseContentPopup::ShowCaseContentPopup(1);
  Play(1);
  EXPECT_TRUE(Shows(other, "Other"));
  EXPECT_FALSE(Shows(other, "StartButton")) << "two cases can unlock at the same time";
  for (const bool hasConsented : {false, true}) {
    CloseAllPopups();
    AwaitSuccess([=](auto answer) {
      Storage::User().SettingsData().SetGDPRConsent(
          {.hasConsentedTerms = hasConsented, .hasSeenUnderageShopMessage = true}, answer);
    });
    const auto popup = CaseContentPopup::ShowCaseContentPopup(0);
    Play(1);
    EXPECT_EQ(Shows(popup, "WatchAdButton"), hasConsented);
    if (!hasConsented) continue;
    const int64_t before = Cases().GetTimeWhenSlotClaimable(0);
    popup->OnClickWatchAd();
    constexpr double advertDuration = 7;  // s, with its fading in and out
    Play(advertDuration);
    EXPECT_TRUE(Await([&] { return !popup; }));
    constexpr double secondsPerAdvert = 3600;
    EXPECT_NEAR(double(before - Cases().GetTimeWhenSlotClaimable(0)) / Clock::TicksPerSecond, secondsPerAdvert, 60);
  }
}

TEST_F(CaseOwner, OpeningEarlyCostsWhatTheButtonShows) {
  SignIn();
  FillSlots();
  StartUnlocking(0);
  AwaitSuccess([](auto answer) { Storage::User().InventoryData().ChangeCurrencyAmount(eCurrencyType::Gold, 1000, answer); });
  const int gold = Storage::User().Gold();
  const auto popup = CaseContentPopup::ShowCaseContentPopup(0);
  Play(1);
  const std::string price = popup->object->FindDescendant("OpenButton/Cost")->Get<TextLabel>()->Text();
  popup->OnOpenNowClicked();
  EXPECT_TRUE(Await([] { return UIScreenManager::CurrentScreen() == UIScreenType::Rewards; }));
  if (popup) popup->OnOpenNowClicked();  // a second press while the popup fades out comes too late
  Play(.5);
  EXPECT_FALSE(popups->IsPopupOpen(UIPopupType::Message));
  // The case may have contained gold.
  const int won = PendingRewards::Current.rewards->GetCurrenyReward(Data_Common::CurrencyRewards().Gold()->id);
  EXPECT_EQ(price, "<sprite name=Gold_Black> " + std::to_string(gold + won - Storage::User().Gold()));
  EXPECT_FALSE(Cases().IsSlotFilled(0));
}

TEST_F(CaseOwner, ACaseCanBeOpenedAfterGoingToTheStoreForGold) {
  SignIn();
  FillSlots();
  StartUnlocking(0);
  const int gold = Storage::User().Gold();
  AwaitSuccess([=](auto answer) { Storage::User().InventoryData().ChangeCurrencyAmount(eCurrencyType::Gold, -gold, answer); });
  Go(UIScreenType::Home);
  for (int attempt = 1; attempt <= 2; ++attempt) {  // the first attempt must leave nothing that blocks the second one
    SCOPED_TRACE(attempt);
    const auto popup = CaseContentPopup::ShowCaseContentPopup(0);
    Play(1);
    popup->OnOpenNowClicked();
    ASSERT_TRUE(Await([&] { return popups->IsPopupOpen(UIPopupType::Message); }, 5));
    Play(1);
    // Confirms that the player wants to go to the store
    popups->GetPopupInstance<UI::Popups::MessagePopup>(UIPopupType::Message)->OnConfirmPressed();
    Play(1);
    EXPECT_FALSE(popup);
  }
}
