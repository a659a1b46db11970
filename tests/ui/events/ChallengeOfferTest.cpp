#include "game/meta/events/ChallengeOfferData.h"
#include "game/profile/UserInventoryData.h"
#include "tests/ui/events/EventsTab.h"
#include "ui/events/ChallengeOffer.h"
#include "ui/events/EventPanel.h"

using namespace engine;
using UI::Popups::ChallengeOfferPopup;

namespace {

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

// The offer that the server makes after a good result. OpenWithGold gives the player an amount of gold and opens the offer.
struct ServersOffer : EventsTab {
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

// ---- after a race, the offer opens by itself

TEST_F(EventsTab, AnOfferWaitsUntilTheCarSelectionIsClosed) {
  ChallengeWithOffer();
  tab->DisplayOfferAfterRace = true;
  Press("Daily_Takedown");
  Press("Daily_Takedown", "RaceButton");
  world::Play(3);
  EXPECT_TRUE(popups->IsPopupOpen(UIPopupType::Garage_CarsGrid));
  EXPECT_FALSE(popups->IsPopupOpen(UIPopupType::ChallengeOffer));
  CloseAllPopups();
  EXPECT_TRUE(popups->IsPopupOpen(UIPopupType::ChallengeOffer));
}

TEST_F(EventsTab, AClosedOfferCanBeOpenedAgainOnThePanel) {
  ChallengeWithOffer();
  tab->DisplayOfferAfterRace = true;
  Press("Daily_Takedown");
  world::Play(3);
  ASSERT_TRUE(popups->IsPopupOpen(UIPopupType::ChallengeOffer));
  PressInPopup("CloseButton");
  world::Play(2);
  const Ref<SceneObject> button = tab->ActivePanel()->object->FindDescendant("ChallengeOfferButton");
  ASSERT_TRUE(button->IsActive());
  button->Get<KovraButton>()->onClick();
  world::Play(1);
  EXPECT_TRUE(popups->IsPopupOpen(UIPopupType::ChallengeOffer));
}

TEST_F(EventsTab, AnOfferOpensByItselfOnlyOnce) {
  ChallengeWithOffer();
  for (const bool isFirstRace : {true, false}) {
    tab->DisplayOfferAfterRace = true;
    tab->SelectEventInCarousel("Daily_Takedown");
    world::Play(3);
    EXPECT_EQ(popups->IsPopupOpen(UIPopupType::ChallengeOffer), isFirstRace);
    CloseAllPopups();
  }
}

TEST_F(EventsTab, AnOfferThatExpiresMeanwhileDoesNotOpen) {
  const auto challenge = ChallengeWithOffer();
  tab->DisplayOfferAfterRace = true;
  Press("Daily_Takedown");
  Press("Daily_Takedown", "RaceButton");
  world::Play(3);
  challenge->ParseServerData(Value::Map{{"currentRound", Value::Map{}}});  // a round without an offer
  UIPopupManager::CloseAllActivePopups();  // unlike CloseAllPopups, doesn't wait, so that the log of the next second can be checked
  logged.lines.clear();
  world::Play(1);
  EXPECT_FALSE(popups->IsPopupOpen(UIPopupType::ChallengeOffer));
  EXPECT_THAT(logged.lines, testing::IsEmpty());
}

TEST_F(EventsTab, AnOfferDoesNotOpenOnAnotherTab) {
  ChallengeWithOffer();
  tab->DisplayOfferAfterRace = true;
  Press("Daily_Takedown");
  world::Play(.4);  // the offer hasn't opened yet
  tab->OnScreenSlidingStarts(/*slideIn=*/false);
  world::Play(3);
  EXPECT_FALSE(popups->IsPopupOpen(UIPopupType::ChallengeOffer));
}

}  // namespace
