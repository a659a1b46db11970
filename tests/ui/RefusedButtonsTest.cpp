/*
 * Presses a button in each of a series of popups twice while the server refuses the calls, and
 * expects the error message both times. A table pairs the name of each button with a function that
 * opens its popup. The helpers prepare what the popups show, either by parsing handwritten server
 * data or by calls in WithOwnServer, which brings the refusing server back before the button is
 * pressed. PressAndConfirmError does the pressing and leaves the message to ConfirmError.
 */
#include "engine/core/Value.h"
#include "game/data/sheets/common/ServerCalls.h"
#include "game/data/sheets/events/ChainEvents.h"
#include "game/data/sheets/gameplay/Challenges.h"
#include "game/meta/events/ChainEventInfo.h"
#include "game/meta/events/ChallengeInfo.h"
#include "tests/ui/Refusals.h"
#include "toolkit/widgets/KovraButton.h"
#include "ui/account/NameGeneratorPopup.h"
#include "ui/cases/CaseContentPopup.h"
#include "ui/events/ChainEventPopups.h"
#include "ui/events/ChallengeOffer.h"
#include "ui/garage/GaragePurchasePopup.h"
#include "ui/garage/GarageRushPopup.h"
#include "ui/missions/MissionPopup.h"
#include "ui/missions/SkipPopup.h"
#include "ui/settings/SettingsPopup.h"
#include "ui/store/UpgradePurchasePopup.h"

using namespace engine;
using namespace UI::Popups;

// The popups whose buttons call the server.
struct RefusedButtons : Refusals {
  static Shared<ChainEventInfo> OpenChain() { return Chain({{"state", "open"}, {"entered", 0}}); }
  static Shared<ChainEventInfo> CompletedChain() { return Chain({{"state", "completed"}, {"entered", 1}}); }

  // Parses the state directly instead of asking for it, so this also works while the server
  // refuses calls.
  static Shared<ChainEventInfo> Chain(const Value::Map& serverData) {
    const auto chain = MakeShared<ChainEventInfo>(Data_Events::ChainEvents().VorlanEasy());
    chain->ParseServerData(serverData);
    return chain;
  }

  static Shared<ChallengeInfo> OfferedCards() {
    const auto challenge = MakeShared<ChallengeInfo>(Data_Gameplay::Challenges().Daily_Takedown());
    const int64_t now = (Clock::UtcTicks() - Clock::UnixEpoch) / Clock::TicksPerSecond;  // s since 1970
    // The offer and its round both end an hour from now, so neither runs out during the test. If
    // now is 1000, both end at 4600.
    const int64_t end = now + 3600;
    const Value::Map cards{{"gold", 5}, {"carDetails", Value::Map{{"carType", "civic"}}}, {"offerEnd", end}};
    challenge->ParseServerData(Value::Map{{"currentRound", Value::Map{{"eventEnd", end}, {"offer", cards}}}});
    return challenge;
  }

  // GiveEverythingNeeded has put a case into slot 0. While the case in slot 1 is being unlocked, the case in slot 0 can only be
  // opened for gold.
  Ref<UIPopupBase> OpenCaseForGold() {
    UserCaseData& cases = Storage::User().CaseData();
    // The order matters, and each call is awaited because the next one builds on it: the case
    // becomes pending, goes into a slot, and is then activated there. With slot 0 taken, it lands
    // in slot 1.
    WithOwnServer([&] {
      AwaitSuccess([&](auto answer) { cases.SetCaseAsPending(Data_Common::SlotCases().Rare(), answer); });
      AwaitSuccess([&](auto answer) { cases.SetCaseInSlot(cases.GetNextPendingSlotCase(), answer); });
      AwaitSuccess([&](auto answer) { cases.ActivateCaseSlot(/*slot=*/1, answer); });
    });
    // Opened after WithOwnServer has returned, so the press on its button meets the refusing
    // server.
    return CaseContentPopup::ShowCaseContentPopup(/*slot=*/0, {});
  }

  // The countries are shown within the settings popup, so that popup is returned, and the
  // country's button is looked up among its descendants.
  static Ref<UIPopupBase> OpenCountries() {
    const Ref<SettingsPopup> popup = SettingsPopup::ShowSettingsPopup({});
    world::Play(1);
    popup->ShowCountry();
    return popup;
  }

  Ref<UIPopupBase> OpenNames() {
    Ref<UIPopupBase> popup;
    WithOwnServer([&] {  // the server provides the names, so it mustn't refuse yet
      popup = NameGeneratorPopup::ShowNameGeneratorPopup(/*callback=*/{}, /*backButtonAllowed=*/false);
      EXPECT_TRUE(world::Await([&] { return popup->object->FindDescendant("BtnNext")->IsSwitchedOn(); }));
      // Waits for the call that reserves a name, so that it doesn't run into the change of servers
      // when this block ends.
      EXPECT_TRUE(world::Await([&] { return !IsCallRunning(Data_Common::ServerCalls().nameReserve()); }));
    });
    return popup;
  }

  // Waiting until the button is interactable matters most for the second press: it shows that the
  // refusal hasn't left the button disabled. A fatal failure in ConfirmError doesn't stop the
  // caller by itself, so call this within ASSERT_NO_FATAL_FAILURE.
  void PressAndConfirmError(Ref<UIPopupBase> popup, const char* buttonName) {
    const Ref<KovraButton> button = popup->object->FindDescendant(buttonName)->Get<KovraButton>();
    EXPECT_TRUE(world::Await([&] { return button->IsInteractable(); }));
    button->Press();
    ConfirmError();
  }
};

TEST_F(RefusedButtons, ShowTheErrorAndCanBePressedAgain) {
  // The lambdas below capture this reference and read the first case or card only when they open
  // their popup, not when the table is built.
  const auto& storeData = Storage::User().StoreData();
  const struct {
    const char* purpose;
    const char* button;
    std::function<Ref<UIPopupBase>()> openPopup;
  } actions[] = {
      {"to unlock a case", "StartButton", [] { return CaseContentPopup::ShowCaseContentPopup(/*slot=*/0, {}); }},
      {"to open a case for gold", "OpenButton", [this] { return OpenCaseForGold(); }},
      {"to buy a case", "ConfirmPurchaseButton",
          [&] { return CaseContentPopup::ShowCaseContentPopup(storeData.Cases().at(0), {}); }},
      {"to buy cards", "BuyButton", [&] { return UpgradePurchasePopup::ShowUpgradePurchasePopup(storeData.Cards().at(0), {}); }},
      {"to buy an upgrade", "PurchaseButton",
          [] { return GaragePurchasePopup::ShowGaragePurchasePopup(Car(Data_Cars::car().civic()), {}); }},
      {"to change the country", "NZ", [] { return OpenCountries(); }},
      {"to choose a name", "BtnNext", [this] { return OpenNames(); }},
      {"to speed up a repair", "BtnRush", [] { return GarageRushPopup::ShowRushRepairPopup(Car(Data_Cars::car().escort()), {}); }},
      {"to skip a mission", "FreeButton",
          [] { return SkipPopup::ShowSkipPopup(Storage::User().MissionsData().GetMissions().at(0), {}); }},
      {"to claim a gift", "Gift1", [] { return MissionPopup::ShowMissionsPopup({}); }},
      {"to join a chain event", "JoinButton", [] { return ChainEventEntryPopup::ShowChainEventEntryPopup(OpenChain(), {}); }},
      {"to claim the prize of a chain event", "ClaimButton",
          [] { return ChainEventCompletePopup::ShowChainEventCompletePopup(CompletedChain(), {}); }},
      {"to buy a challenge's offer", "PurchaseButton", [] { return ChallengeOfferPopup::ShowChallengeOffer(OfferedCards(), {}); }},
  };
  for (auto& [purpose, button, openPopup] : actions) {
    SCOPED_TRACE(purpose);
    Ref<UIPopupBase> popup;
    // The second press uses the same popup if it is still open, which proves that its button has
    // recovered. Otherwise the popup is opened anew.
    for (int press = 0; press < 2; ++press) {
      if (!popup) popup = openPopup();  // some popups close after the error; the player can open them again
      world::Play(1);
      ASSERT_TRUE(popup);
      ASSERT_NO_FATAL_FAILURE(PressAndConfirmError(popup, button));
    }
    // Popups that stayed open after the errors would otherwise still be there during the next
    // action.
    UIPopupManager::CloseAllActivePopups();
    world::Play(1);
  }
}
