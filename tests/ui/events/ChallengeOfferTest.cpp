#include "game/meta/events/ChallengeOfferData.h"
#include "game/profile/UserInventoryData.h"
#include "tests/ui/events/EventsTab.h"
#include "ui/events/ChallengeOffer.h"
#include "ui/events/EventPanel.h"

using namespace engine;
using UI::Popups::ChallengeOfferPopup;

namespace {

// ---- the popup with the offer

bool IsPurchaseRequested() { return IsCallRunning(Data_Common::ServerCalls().profileClaimSpecialOffer()); }

TEST_F(EventsTab, AnOfferThatThePlayerHasOpenedNeedsNoConfirmation) {
  const auto offer = ChallengeOfferPopup::ShowChallengeOffer(ChallengeWithOffer(), /*closed=*/{});
  ASSERT_TRUE(offer);
  world::Play(1);
  offer->OnPurchaseClick();
  EXPECT_FALSE(popups->IsPopupOpen(UIPopupType::Store_UpgradePurchase));
  EXPECT_TRUE(IsPurchaseRequested());
  EXPECT_TRUE(world::Await([] { return !IsPurchaseRequested(); }));
}

TEST_F(EventsTab, AnOfferThatOpensByItselfNeedsAConfirmation) {
  const auto offer = ChallengeOfferPopup::ShowChallengeOffer(ChallengeWithOffer(), /*closed=*/{}, {.requiresConfirmation = true});
  ASSERT_TRUE(offer);
  world::Play(1);
  offer->OnPurchaseClick();
  EXPECT_TRUE(popups->IsPopupOpen(UIPopupType::Store_UpgradePurchase));
  EXPECT_FALSE(IsPurchaseRequested());
  world::Play(1);

  UIPopupManager::HandleBackButton();
  for (int frame = 0; frame < 60; ++frame) {  // checks each frame, since a request would only run for some frames
    world::Frames();
    ASSERT_FALSE(IsPurchaseRequested()) << "the player has declined";
  }
}

// The offer that the server makes after a good result.
struct ServersOffer : EventsTab {
  // Gives the player exactly this amount of gold, and opens the offer.
  Ref<ChallengeOfferPopup> OpenWithGold(int gold) {
    DriveTodaysTakedowns(/*points=*/5000);
    Open();
    const int change = gold - Storage::User().Gold();
    AwaitSuccess([&](auto answer) { Storage::User().InventoryData().ChangeCurrencyAmount(eCurrencyType::Gold, change, answer); });
    const auto popup = ChallengeOfferPopup::ShowChallengeOffer(Event<ChallengeInfo>("Daily_Takedown"), /*closed=*/{});
    EXPECT_TRUE(popup);
    world::Play(1);
    return popup;
  }
};

TEST_F(ServersOffer, CanBeBoughtForGold) {
  const auto offer = OpenWithGold(1000);
  ASSERT_TRUE(offer);
  const int price = Event<ChallengeInfo>("Daily_Takedown")->Offer()->Cost();
  EXPECT_EQ(offer->object->FindDescendant("PurchaseButton")->Get<TextLabel>(Scope::Descendants)->Text(), std::to_string(price));
  offer->OnPurchaseClick();
  EXPECT_TRUE(world::Await([] { return UIScreenManager::CurrentScreen() == UIScreenType::Rewards; }));
  EXPECT_EQ(Storage::User().Gold(), 1000 - price);
}

TEST_F(ServersOffer, CanBeDeclinedWithoutEnoughGold) {
  const auto offer = OpenWithGold(0);
  ASSERT_TRUE(offer);
  offer->OnPurchaseClick();
  ASSERT_TRUE(world::Await([&] { return popups->IsPopupOpen(UIPopupType::Message); }));
  world::Play(1);
  PressInPopup("CancelButton");
  world::Play(1);
  EXPECT_EQ(popups->CurrentPopup(), offer) << "declining is not an error";
}

// ---- after a race

// The Events tab when the player returns from a race that has brought an offer. The offer opens by itself, soon after the challenge
// has been selected.
struct OfferAfterRace : EventsTab {
  static constexpr double untilOpened = 3;  // s after the selection
  const Shared<ChallengeInfo> challenge = ChallengeWithOffer();

  OfferAfterRace() { tab->DisplayOfferAfterRace = true; }

  bool IsOfferOpen() { return popups->IsPopupOpen(UIPopupType::ChallengeOffer); }

  void SelectChallengeAndChooseCar() {
    Press("Daily_Takedown");  // selects the challenge
    Press("Daily_Takedown");  // enters it
    world::Play(untilOpened);
    EXPECT_TRUE(popups->IsPopupOpen(UIPopupType::Garage_CarsGrid));
  }
};

TEST_F(OfferAfterRace, WaitsUntilTheCarSelectionIsClosed) {
  SelectChallengeAndChooseCar();
  EXPECT_FALSE(IsOfferOpen());
  CloseAllPopups();
  EXPECT_TRUE(IsOfferOpen());
}

TEST_F(OfferAfterRace, CanBeOpenedAgainOnThePanel) {
  Press("Daily_Takedown");
  world::Play(untilOpened);
  ASSERT_TRUE(IsOfferOpen());
  PressInPopup("CloseButton");
  world::Play(2);  // until the panel shows the button
  const Ref<SceneObject> button = tab->ActivePanel()->object->FindDescendant("ChallengeOfferButton");
  ASSERT_TRUE(button->IsActive());
  button->Get<KovraButton>()->onClick();
  world::Play(1);
  EXPECT_TRUE(IsOfferOpen());
}

TEST_F(OfferAfterRace, OpensOnlyOnce) {
  Select("Daily_Takedown");
  world::Play(untilOpened);
  EXPECT_TRUE(IsOfferOpen());
  CloseAllPopups();

  tab->DisplayOfferAfterRace = true;  // as after another race
  Select("Daily_Takedown");
  world::Play(untilOpened);
  EXPECT_FALSE(IsOfferOpen());
}

TEST_F(OfferAfterRace, DoesNotOpenIfItExpiresDuringTheCarSelection) {
  SelectChallengeAndChooseCar();
  challenge->ParseServerData(Value::Map{{"currentRound", Value::Map{}}});  // a round without an offer
  UIPopupManager::CloseAllActivePopups();  // unlike CloseAllPopups, doesn't wait, so that the log of the next second can be checked
  logged.lines.clear();
  world::Play(1);
  EXPECT_FALSE(IsOfferOpen());
  EXPECT_THAT(logged.lines, testing::IsEmpty());
}

TEST_F(OfferAfterRace, DoesNotOpenOnAnotherTab) {
  Press("Daily_Takedown");
  ASSERT_FALSE(IsOfferOpen());
  tab->OnScreenSlidingStarts(/*slideIn=*/false);
  world::Play(untilOpened);
  EXPECT_FALSE(IsOfferOpen());
}

}  // namespace
