#pragma once
#include <map>
#include <string>
#include <vector>
#include "engine/core/Value.h"
#include "game/data/sheets/cars/car.h"
#include "game/data/sheets/common/CurrencyRewards.h"
#include "game/data/sheets/gameplay/VersusRaces.h"
#include "game/meta/cases/RewardData.h"
#include "game/profile/UserData.h"
#include "game/profile/UserGarageData.h"
#include "game/profile/UserInventoryData.h"
#include "game/profile/UserTutorialData.h"
#include "tests/ServerAnswers.h"
#include "tests/toolkit/framework/Interface.h"
#include "toolkit/widgets/KovraButton.h"
#include "ui/garage/CarSelectViewManager.h"
#include "ui/garage/GarageCarPopup.h"
#include "ui/garage/GarageCarView.h"
#include "ui/garage/GarageGridPopup.h"
#include "ui/garage/GarageGridView.h"
#include "ui/garage/GaragePurchasePopup.h"

struct GarageCarState {
  int upgrade = 0;            // level, from 0 to Garages::lastLevel
  int damage = 0;             // percent
  int secondsPerPercent = 0;  // how long the repair of each percent takes
  bool isOnLoan = false;
  engine::Value::Map moreFields;  // as the server sends them
};

struct CarPopupOptions {
  std::vector<std::string> cars;  // default: only the selected one
  bool allowRace = false;
  Row<DRace> race = nullptr;          // the race whose requirements are shown
  std::optional<int> lentLevel = {};  // the race lends the selected car to the player, at this level
};

// Fixture for tests of the garage. The player owns a "civic" at its last level and a new "challenger1970", and has a "nemesis" on
// loan.
struct Garages : BareInterface {
  enum class Player { AfterTutorials, InRaceTutorial };
  explicit Garages(Player player = Player::AfterTutorials) {
    UserTutorialData& tutorials = Storage::User().TutorialData();
    if (player == Player::AfterTutorials) tutorials.ForceSetAllTutorialProgressComplete();
    else tutorials.SetTutorialProgress(Tutorial::VersusRace1, VersusStep::DriveRace);
    AddCar("civic", {.upgrade = lastLevel});
    AddCar("challenger1970");
    AddCar("nemesis", {.isOnLoan = true});
    world::Frames(2);
  }

  // ---- the player's cars

  static constexpr int lastLevel = 10'000;  // GarageCarState::upgrade of a car that can't be upgraded further

  static Row<DCar> Car(const std::string& id) { return Data_Cars::car().Item(id); }

  static engine::Shared<UserCarData> OwnCar(const std::string& id) {
    return Storage::User().GarageData().GetTypeOfCarFromGarage(Car(id), LoanedCars::Include);
  }

  // Adds the car to the profile, without the server. Replaces the player's present car of this kind.
  static void AddCar(const std::string& id, const GarageCarState& state = {}) {
    engine::Value::Map data = state.moreFields;
    data["name"] = id;
    data["upgrade"] = state.upgrade;
    data["display"] = Car(id)->GetDefaultSerializedDescriptor();
    if (state.damage > 0) {
      data["damage"] = state.damage;
      data["changeInterval"] = state.secondsPerPercent;
    }
    if (state.isOnLoan) data["loanExpires"] = 1;  // only its presence counts
    Storage::User().GarageData().ParseCar("own " + id, data);
  }

  // Adds a car that has to be repaired before it can race. The repair takes hours, so the car remains a wreck during the test.
  static void AddWreck(const std::string& id) { AddCar(id, {.damage = 99, .secondsPerPercent = 600}); }

  static void SetCards(const std::string& car, int amount) { Storage::User().InventoryData().ParseItem(Car(car).Get(), amount); }

  // Signs in as a new player, and asks the server for the car, and for the cards and the cash for its next upgrade.
  void WinCar(const std::string& id) {
    SignIn();
    UserData& user = Storage::User();
    user.TutorialData().ForceSetAllTutorialProgressComplete();  // the new account begins with the first tutorial

    // The car must come first: cards of a car that the player lacks would add the car.
    AwaitSuccess([&](auto answer) { user.GarageData().AddCar(Car(id), answer); });
    RewardData rewards;
    rewards.AddRewards(Data_Common::CurrencyRewards().Cash(), 50000);
    rewards.AddRewards(Car(id), OwnCar(id)->GetNumberOfCardsToUpgrade() - OwnCar(id)->GetNumberOfCards());
    AwaitSuccess([&](auto answer) { user.InventoryData().SendRewardsToServer(rewards, answer); });
  }

  // ---- popups

  // Opens the list of cars before a race.
  engine::Ref<GarageGridPopup> OpenGrid(GarageGridPopupSettings settings = {}) {
    settings.RaceContext = Data_Gameplay::VersusRaces().Item(0);
    settings.OnCarSelected = {screens.Get(), [this](Row<DCar> car) { carsTakenToRace.push_back(car->id); }};
    settings.OnClosed = {screens.Get(), [this](engine::Ref<UIPopupBase>) { ++closedGrids; }};
    auto popup = UIPopupManager::Open(UIPopupType::Garage_CarsGrid, settings).As<GarageGridPopup>();
    world::Frames(3);
    return popup;
  }

  // Opens the popup of a single car, and waits until the car is loaded.
  engine::Ref<GarageCarPopup> OpenCar(const std::string& id, const CarPopupOptions& options = {}) {
    GarageCarPopupSettings settings;
    GarageCarViewData& view = settings.GarageViewData;
    view.SelectedCar = Car(id);
    for (const std::string& car : options.cars) view.CarList.push_back(Car(car));
    if (view.CarList.empty()) view.CarList = {view.SelectedCar};
    view.AllowRace = options.allowRace;
    view.SelectedRace = options.race;
    if (options.lentLevel)
      view.CarOverrides[view.SelectedCar] = {
          .AllowRace = true, .Descriptor = view.SelectedCar->GetDefaultDescriptor(), .UpgradeLevel = *options.lentLevel};
    settings.OnRaceCarSelected = {screens.Get(), [this](Row<DCar> car) { carsTakenToRace.push_back(car->id); }};
    const auto popup = GarageCarPopup::Open(settings);
    EXPECT_TRUE(world::Await([&] { return popup->GarageView()->IsLoadingComplete(); }));
    EXPECT_FALSE(popup->GarageView()->CarView()->IsScrolling()) << "the camera still moves to the car";
    world::Play(1);
    return popup;
  }

  engine::Ref<GarageCarPopup> CarPopup() { return popups->GetPopupInstance<GarageCarPopup>(UIPopupType::Garage_Car); }

  engine::Ref<GaragePurchasePopup> PurchasePopup() {
    return popups->GetPopupInstance<GaragePurchasePopup>(UIPopupType::Garage_Purchase);
  }

  static engine::Ref<GaragePurchasePopup> OfferUpgrade(const std::string& car) {
    return GaragePurchasePopup::ShowGaragePurchasePopup(OwnCar(car), /*onCompletedPurchase=*/{});
  }

  // Popups can't be used or closed while they grow in.
  static void WaitUntilOpen() { world::Play(.4); }

  static void Close(UIPopupBase& popup) {
    popup.ClosePopup();
    world::Play(1);
  }

  // A sign over a car in the showroom that can't be driven.
  static engine::Ref<engine::SceneObject> WreckSign(GarageCarPopup& garage) {
    return garage.GarageView()->CarView()->object->Child("CarNotDriveableIndicator");
  }

  // ---- parts of popups, by the names of their objects

  static bool IsShown(engine::Component& component, const char* part) { return component.object->FindDescendant(part)->IsActive(); }

  static std::string TextOf(engine::Component& component, const char* label) { return ::TextOf(component.object, label); }

  // Taps the part, and lets the game run for a second. A covered button isn't pressed.
  static void TapOn(engine::Component& component, const char* part) {
    TapOn(engine::RectOf(*component.object->FindDescendant(part)));
    world::Play(1);
  }

  // Taps the element, and returns at once.
  static void TapOn(const engine::RectTransform& rect) { Tap(engine::PointerDispatcher::CenterOf(*rect.object)); }

  // Presses the button, even if something covers it, and returns at once.
  static void Press(engine::Component& component, const char* button) {
    component.object->FindDescendant(button)->Get<KovraButton>()->Press();
  }

  // ---- the list of cars

  static GarageGridList& ListOf(engine::Component& component) {
    return *component.object->Get<GarageGridList>(engine::Scope::Descendants);
  }

  // Returns the card of a car in the list; null if it isn't visible.
  static engine::Ref<GarageGridItemView> CardOf(engine::Component& list, const std::string& car) {
    return ListOf(list).GridItemViewPool().Find(car);
  }

  // Returns the ids of the visible cars, from top to bottom. Only for portrait, where each line has one car.
  static std::vector<std::string> ListedCars(engine::Component& component) {
    std::map<float, std::string> idsByHeight;
    for (auto& view : ListOf(component).GridItemViewPool().InUse())
      idsByHeight[-view->RectTransform()->AnchoredPosition().y] = view->CarData()->id;
    std::vector<std::string> ids;
    for (auto& [y, id] : idsByHeight) ids.push_back(id);
    return ids;
  }

  std::vector<std::string> carsTakenToRace;  // ids
  int closedGrids = 0;                       // how often the list of cars was closed
};

// The garage during the tutorial of the first versus race, which requires the civic.
struct FirstGarage : Garages {
  FirstGarage() : Garages(Player::InRaceTutorial) {}
};
