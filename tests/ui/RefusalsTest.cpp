#include "engine/core/Value.h"
#include "game/data/sheets/cars/car.h"
#include "game/data/sheets/common/CurrencyRewards.h"
#include "game/data/sheets/common/GoldPacks.h"
#include "game/data/sheets/common/ServerCalls.h"
#include "game/data/sheets/common/SlotCases.h"
#include "game/data/sheets/events/ChainEvents.h"
#include "game/data/sheets/gameplay/Challenges.h"
#include "game/meta/events/ChainEventInfo.h"
#include "game/meta/events/ChallengeInfo.h"
#include "game/profile/UserCaseData.h"
#include "game/profile/UserGiftsData.h"
#include "game/profile/UserInventoryData.h"
#include "game/profile/UserMissionsData.h"
#include "game/profile/UserStoreData.h"
#include "game/profile/server/ServerSettings.h"
#include "tests/RefusingServer.h"
#include "tests/ServerAnswers.h"
#include "tests/toolkit/framework/Interface.h"
#include "tests/ui/OwnCar.h"
#include "tests/ui/missions/TestMissions.h"
#include "tests/ui/store/TestStore.h"
#include "toolkit/framework/MessagePopup.h"
#include "toolkit/framework/Spinner.h"
#include "toolkit/widgets/KovraButton.h"
#include "ui/account/NameGeneratorPopup.h"
#include "ui/account/PrivacyPopups.h"
#include "ui/cases/CaseContentPopup.h"
#include "ui/cases/CaseSlot.h"
#include "ui/cases/SlotCaseModule.h"
#include "ui/events/ChainEventPopups.h"
#include "ui/events/ChallengeOffer.h"
#include "ui/garage/GarageCarPopup.h"
#include "ui/garage/GarageCarView.h"
#include "ui/garage/GaragePurchasePopup.h"
#include "ui/garage/GarageRushPopup.h"
#include "ui/missions/MissionPopup.h"
#include "ui/missions/SkipPopup.h"
#include "ui/settings/SettingsPopup.h"
#include "ui/store/Purchases.h"
#include "ui/store/UpgradePurchasePopup.h"
#include "ui/workshop/GarageCarViewCustomize.h"

using namespace engine;
using namespace UI::Popups;

// A player who has everything needed for the actions below, and whose server answers each call with an error from now on.
struct Refusals : Interface {
  static constexpr int refusal = RefusingServer::errorCode;
  const RefusingServer server;
  Refusals() {
    SignIn();
    GiveEverythingNeeded();
    Go(UIScreenType::Home);
    Refuse();
  }
  static void GiveEverythingNeeded() {
    UserData& user = Storage::User();
    user.TutorialData().ForceSetAllTutorialProgressComplete();
    UnlockMissions();
    AwaitSuccess([&](auto answer) { user.GarageData().AddCar(Data_Cars::car().civic(), answer); });
    AwaitSuccess([&](auto answer) { user.StoreData().RefreshStoreNow(answer); });

    // A case in slot 0, missions to skip, and gifts to claim
    AwaitSuccess([&](auto answer) { user.CaseData().SetCaseAsPending(Data_Common::SlotCases().Rare(), answer); });
    AwaitSuccess([&](auto answer) { user.CaseData().SetCaseInSlot(user.CaseData().GetNextPendingSlotCase(), answer); });
    AwaitSuccess([&](auto answer) { user.MissionsData().UpdateMissions(answer, {.forceRefresh = true}); });
    AwaitSuccess([&](auto answer) { user.GiftsData().RefreshFreeGiftsForce(answer); });

    // Money, and cards for upgrades
    user.InventoryData().ParseItem(Data_Common::CurrencyRewards().Star(), 1'000);
    user.InventoryData().ParseItem(Data_Common::CurrencyRewards().Cash(), 1'000'000);
    user.InventoryData().ParseItem(Data_Common::CurrencyRewards().Gold(), 10'000);
    user.InventoryData().ParseItem(Data_Cars::car().civic().Get(), 500);

    // A wreck, whose repair can be sped up
    OwnCar(R"({"name": "escort", "display": "Car=escort", "damage": 99, "changeInterval": 60})");
  }
  static void UseOwnServer() { Storage::ServerSettings().SetServerURL(""); }  // the game's own, which refuses nothing
  void Refuse() { Storage::ServerSettings().SetServerURL(server.Address() + "/"); }
  // Performs an action that needs a server which refuses nothing.
  template <class F> void WithOwnServer(F action) {
    UseOwnServer();
    action();
    Refuse();
  }
  static Shared<UserCarData> Car(Row<DCar> car) {
    return Storage::User().GarageData().GetTypeOfCarFromGarage(car, LoanedCars::Include);
  }
  Ref<MessagePopup> Message() const { return popups->GetPopupInstance<MessagePopup>(UIPopupType::Message); }
  bool TellsError() const {
    const std::vector<std::string> texts = Message() ? Texts(Message()->object) : std::vector<std::string>();
    return std::ranges::any_of(texts, [](auto& text) { return text.find(std::to_string(refusal)) != text.npos; });
  }
  // Expects a message about the error, and closes it.
  void ConfirmError() {
    ASSERT_TRUE(world::Await([&] { return TellsError(); }, 5));
    EXPECT_TRUE(world::Await([] { return !UI::Spinner::IsVisible(); }, 5));
    world::Play(1);
    Message()->OnConfirmPressed();
    world::Play(1);
  }
};

// The popups whose buttons call the server.
struct RefusedButtons : Refusals {
  static Shared<ChainEventInfo> OpenChain() { return Chain({{"state", "open"}, {"entered", 0}}); }
  static Shared<ChainEventInfo> CompletedChain() { return Chain({{"state", "completed"}, {"entered", 1}}); }
  static Shared<ChainEventInfo> Chain(const Value::Map& serverData) {
    const auto chain = MakeShared<ChainEventInfo>(Data_Events::ChainEvents().VorlanEasy());
    chain->ParseServerData(serverData);
    return chain;
  }
  static Shared<ChallengeInfo> OfferedCards() {
    const auto challenge = MakeShared<ChallengeInfo>(Data_Gameplay::Challenges().Daily_Takedown());
    const int64_t end = (Clock::UtcTicks() - Clock::UnixEpoch) / Clock::TicksPerSecond + 3600;
    const Value::Map cards{{"gold", 5}, {"carDetails", Value::Map{{"carType", "civic"}}}, {"offerEnd", end}};
    challenge->ParseServerData(Value::Map{{"currentRound", Value::Map{{"eventEnd", end}, {"offer", cards}}}});
    return challenge;
  }
  // GiveEverythingNeeded has put a case into slot 0. While the case in slot 1 is being unlocked, the case in slot 0 can only be
  // opened for gold.
  Ref<UIPopupBase> OpenCaseForGold() {
    UserCaseData& cases = Storage::User().CaseData();
    WithOwnServer([&] {
      AwaitSuccess([&](auto answer) { cases.SetCaseAsPending(Data_Common::SlotCases().Rare(), answer); });
      AwaitSuccess([&](auto answer) { cases.SetCaseInSlot(cases.GetNextPendingSlotCase(), answer); });
      AwaitSuccess([&](auto answer) { cases.ActivateCaseSlot(/*slot=*/1, answer); });
    });
    return CaseContentPopup::ShowCaseContentPopup(/*slot=*/0, {});
  }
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
      EXPECT_TRUE(world::Await([&] { return !IsCallRunning(Data_Common::ServerCalls().nameReserve()); }));
    });
    return popup;
  }
  void PressAndConfirmError(Ref<UIPopupBase> popup, const char* button) {
    const Ref<KovraButton> actionButton = popup->object->FindDescendant(button)->Get<KovraButton>();
    EXPECT_TRUE(world::Await([&] { return actionButton->IsInteractable(); }));
    actionButton->Press();
    ConfirmError();
  }
};

TEST_F(RefusedButtons, ShowTheErrorAndCanBePressedAgain) {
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
    for (int attempt = 0; attempt < 2; ++attempt) {
      if (!popup) popup = openPopup();  // some popups close after the error; the player can open them again
      world::Play(1);
      ASSERT_TRUE(popup);
      ASSERT_NO_FATAL_FAILURE(PressAndConfirmError(popup, button));
    }
    UIPopupManager::CloseAllActivePopups();
    world::Play(1);
  }
}

// If the consent can't be saved, the player can try again or close the popup.
TEST_F(Refusals, LeaveTheConsentPopupOpen) {
  const struct {
    void (*askFor)(const UIPopupBase::ClosedCallback&);
    const char* button;
  } questions[] = {
      {&PrivacyTermsPopup::ShowPrivacyTermsPopup, "ConsentButton"},
      {&PrivacyUnderageShopPopup::ShowPrivacyUnderageShopPopup, "ProceedButton"},
  };
  for (auto& [askFor, button] : questions) {
    SCOPED_TRACE(button);
    askFor({});
    world::Play(1);
    const Ref<UIPopupBase> question = popups->CurrentPopup();
    if (const auto tick = question->object->Get<Toggle>(Scope::Descendants)) tick->SetValue(true);
    question->object->FindDescendant(button)->Get<KovraButton>()->Press();
    ASSERT_NO_FATAL_FAILURE(ConfirmError());
    ASSERT_TRUE(question);
    question->ClosePopup();
    world::Play(1);
  }
}

TEST_F(Refusals, LoseNoCaseThatWasWon) {
  UserCaseData& cases = Storage::User().CaseData();
  WithOwnServer([&] { AwaitSuccess([&](auto answer) { cases.SetCaseAsPending(Data_Common::SlotCases().Epic(), answer); }); });
  const Ref<SlotCaseModule> module = Templates::Make("cases/SlotCaseModule", screens->Canvas()->object)->Get<SlotCaseModule>();
  const Ref<CaseAnimation> presenter = CaseAnimation::Create();
  module->SetCaseAnimation(presenter);
  module->SetCaseSlotsObject({Create<CaseSlot>("home/case-slot")});
  module->SetCaseData(cases.GetNextPendingSlotCase());
  module->SetVisible(true, Transition::Instant);
  EXPECT_TRUE(world::Await([&] { return popups->IsPopupOpen(UIPopupType::Message); }));
  world::Play(1);
  EXPECT_TRUE(module->HasFailed());
  EXPECT_FALSE(module->IsVisible());
  EXPECT_FALSE(UI::Spinner::IsVisible());
  EXPECT_TRUE(cases.AreAnySlotCasesPending());
}

// Saved looks of a car are called favourites or presets in names.
TEST_F(Refusals, KeepTheWorkshopOpen) {
  const auto civic = Car(Data_Cars::car().civic());
  civic->ParseFavourites(ReadJson(R"({"slots": 2, "bodykitSlots": {"1": "Car=civic;Paint=paint_gloss_redatomic"}})"));
  GarageCarPopupSettings settings;
  settings.GarageViewData.CarList = {civic->DCar()};
  settings.GarageViewData.Mode = GarageCarViewData::ViewMode::Customize;
  const auto garage = GarageCarPopup::Open(settings);
  const Ref<GarageCarViewCustomize> workshop = garage->GarageView()->CustomizeView();
  ASSERT_TRUE(world::Await([&] { return workshop->CurrentState() == GarageCarViewCustomize::State::Nodes; }));
  world::Play(1);
  const auto press = [&](const char* button) { workshop->object->FindDescendant(button)->Get<KovraButton>()->Press(); };
  press("ButtonRandomise");
  world::Play(1);
  const std::pair<const char*, std::function<void()>> actions[] = {{"to keep a look", [&] { press("ButtonSavePreset"); }},
      {"to delete a look", [&] { workshop->DeletePreset(0); }},
      {"to buy a place for another look", [&] { workshop->ShowFavoriteSlotPurchasePopup(); }}};
  for (auto& [purpose, askFor] : actions) {
    SCOPED_TRACE(purpose);
    askFor();
    world::Play(1);
    if (Message() && !TellsError()) Message()->OnConfirmPressed();  // confirms the question
    ASSERT_NO_FATAL_FAILURE(ConfirmError());
    EXPECT_EQ(popups->CurrentPopup(), garage);
    EXPECT_EQ(civic->GetFavouriteCount(), 1);
  }
}

TEST_F(Refusals, LoseNoPayment) {
  const auto store = std::make_shared<TestStore>();
  PlatformStore::SetInstance(store);
  store->Buy(Data_Common::GoldPacks().Item("GoldPack_005")->iap->SKU(), "", {});
  EXPECT_EQ(AwaitAnswer([](auto answer) { Purchases::Claim(answer); }), refusal);
  EXPECT_EQ(store->payments.size(), 1u) << "the payment is lost, so the next start can't claim it";
  EXPECT_FALSE(UI::Spinner::IsVisible());
}

TEST_F(Refusals, AtTheAgeGateCanBeRetried) {
  EXPECT_EQ(AwaitAnswer([](auto done) { Storage::User().Logout(done); }), refusal);  // the game signs out all the same
  Go(UIScreenType::AgeGate);
  const Ref<SceneObject> gate = screens->GetCurrentScreenInstance()->object;
  gate->Get<Slider>(Scope::Descendants)->SetValue(.3f);  // 30 years
  gate->FindDescendant("NextButton")->Get<KovraButton>()->Press();
  world::Play(1);
  // The game signs the player in whether or not the terms are accepted.
  popups->CurrentPopup()->object->FindDescendant("DeclineButton")->Get<KovraButton>()->Press();
  ASSERT_TRUE(world::Await([&] { return Message(); }, 5));
  world::Play(1);
  UseOwnServer();
  Message()->OnConfirmPressed();
  EXPECT_TRUE(world::Await([] { return UIScreenManager::CurrentScreen() == UIScreenType::UserStart; }));
}
