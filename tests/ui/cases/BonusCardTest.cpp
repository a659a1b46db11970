/*
 * Checks the offer of an extra card on the summary of an opened case. The fixture first fulfils
 * the conditions of the offer, then opens a case with cash and taps through to the summary, so
 * each test starts with the offer on the screen. From there, the tests watch the advert or look at
 * the buttons. The opened case and the rewards that come next are passed through the shared
 * PendingRewards::Current.
 */
#include "game/data/sheets/common/SlotCases.h"
#include "game/meta/cases/PendingRewards.h"
#include "game/profile/UserGarageData.h"
#include "game/profile/UserSettingsData.h"
#include "game/profile/UserTutorialData.h"
#include "game/profile/server/ServerSettings.h"
#include "game/services/AdsManager.h"
#include "tests/RefusingServer.h"
#include "tests/ServerAnswers.h"
#include "tests/ui/cases/RewardModules.h"

using namespace engine;
using namespace world;

namespace {

// The summary of an opened case, which offers a bonus card for watching an advert.
struct BonusCard : RewardModules {
  Ref<CaseOpeningModule> module;

  // The conditions have to be met before the case is opened, because the summary depends on them.
  BonusCard() {
    SignIn();
    MeetConditions();
    module = OpenCase(CashReward());
    TapToTheSummary(module);
  }
  // The offer needs the player's consent, an advert, a car for the card, a case that allows it, and the end of the tutorial.
  static void MeetConditions() {
    UserData& user = Storage::User();
    user.TutorialData().ForceSetAllTutorialProgressComplete();
    AwaitSuccess([&](auto answer) {
      user.SettingsData().SetGDPRConsent({.hasConsentedTerms = true, .hasSeenUnderageShopMessage = true}, answer);
    });
    // The card needs a car in the garage; with this one alone added here, the tests know whose
    // cards to count.
    AwaitSuccess([&](auto answer) { user.GarageData().AddCar(Data_Cars::car().civic(), answer); });
    AdsManager::Init();
    const Row<DCase> openedCase = Data_Common::SlotCases().Rare();
    // Changes the row of the sheet itself, so the test doesn't depend on its data.
    openedCase->hasBonusCard = true;
    PendingRewards::Current.openedCase = openedCase;
  }
  void WatchAdvert() {  // waits until the popup with the card is open
    module->OnSummaryWatchAdClick();
    ASSERT_TRUE(Await([&] { return popups->IsPopupOpen(UIPopupType::RewardBonusCard); }));
    Play(1);
  }
};

TEST_F(BonusCard, CanBeSkipped) {
  EXPECT_TRUE(Shows("SummaryWatchAdButton"));
  EXPECT_TRUE(Shows("SummarySkipButton"));
  EXPECT_FALSE(Shows("SummaryNextButton"));
}

TEST_F(BonusCard, IsAdvertisedWithChangingPictures) {
  std::set<std::string> pictures;
  // Looks 20 times at intervals of 0.1 s, so about 2 s in all; a single picture in the set would
  // mean that it doesn't change.
  for (int i = 0; i < 20; ++i) {
    pictures.insert(screen->FindDescendant("SummaryWatchAdCard")->Get<Image>()->Sprite());
    Play(.1);
  }
  EXPECT_GT(pictures.size(), 1u);
}

TEST_F(BonusCard, IsAddedAfterTheAdvert) {
  // Looks the car up anew at each call, so that it counts what the garage holds at that moment.
  const auto cards = [] {
    return Storage::User().GarageData().GetTypeOfCarFromGarage(Data_Cars::car().civic(), LoanedCars::Include)->GetNumberOfCards();
  };
  const int before = cards();
  WatchAdvert();
  EXPECT_EQ(cards(), before + 1);
  EXPECT_FALSE(Shows("SummaryNextButton"));
  EXPECT_FALSE(Shows("SummaryWatchAdButton"));
  EXPECT_THAT(Texts(popups->CurrentPopup()->object), testing::IsSupersetOf({"CIVIC EJ1", "x1"}));
}

TEST_F(BonusCard, IsFollowedByTheNextRewards) {
  WatchAdvert();
  // Set while the card is displayed; the rewards screen has taken them over once this is empty
  // again.
  PendingRewards::Current.rewards = CashReward();
  popups->CurrentPopup()->object->FindDescendant("NextButton")->Get<KovraButton>()->Press();
  Play(1);
  EXPECT_FALSE(PendingRewards::Current.rewards) << "the rewards screen doesn't continue";
}

TEST_F(BonusCard, ThatTheServerRefusesDoesNotHoldUpThePlayer) {
  const RefusingServer refusing;
  // Only now, since the fixture needs a server that answers.
  Storage::ServerSettings().SetServerURL(refusing.Address() + "/");
  module->OnSummaryWatchAdClick();
  // This button is hidden as long as the offer stands, so its appearance means that the player can
  // go on.
  EXPECT_TRUE(Await([&] { return Shows("SummaryNextButton"); }));
}

}  // namespace
