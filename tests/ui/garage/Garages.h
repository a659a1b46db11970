#pragma once
#include "engine/core/Value.h"
#include "game/data/sheets/cars/car.h"
#include "game/data/sheets/common/CurrencyRewards.h"
#include "game/data/sheets/gameplay/VersusRaces.h"
#include "game/meta/cases/RewardData.h"
#include "game/profile/UserData.h"
#include "game/profile/UserGarageData.h"
#include "game/profile/UserInventoryData.h"
#include "game/profile/UserTutorialData.h"
#include "game/profile/server/ErrorCode.h"
#include "tests/toolkit/framework/Interface.h"
#include "ui/garage/CarSelectViewManager.h"
#include "ui/garage/GarageCarPopup.h"
#include "ui/garage/GarageCarView.h"
#include "ui/garage/GarageGridPopup.h"
#include "ui/garage/GarageGridView.h"

// A player with three cars: one at its last level, a new one and one on loan.
struct Garages : Interface {
  explicit Garages(bool isNewPlayer = false) : Interface(false) {
    screens->SetEnabled(false);
    if (isNewPlayer) Storage::User().TutorialData().SetTutorialProgress(Tutorial::VersusRace1, 1);
    else Storage::User().TutorialData().ForceSetAllTutorialProgressComplete();
    AddCar("civic", 10000);
    AddCar("challenger1970", 0);
    AddCar("nemesis", 0, ", \"loanExpires\": 1");
    world::Frames(2);
  }
  void AddCar(const std::string& id, int upgrade, const std::string& extraFields = "") {
    bool isNew = false;
    const std::string descriptor = Data_Cars::car().Item(id)->GetDefaultSerializedDescriptor();
    Storage::User().GarageData().ParseCar("own " + id,
        engine::ReadJson("{\"name\": \"" + id + "\", \"upgrade\": " + std::to_string(upgrade) + ", \"display\": \"" + descriptor +
            "\"" + extraFields + "}"),
        isNew);
  }
  void WinCar(Row<DCar> car) {  // also adds the cards and the cash for the next upgrade
    if (!Storage::User().IsLoggedIn()) SignIn();
    UserData& user = Storage::User();
    user.TutorialData().ForceSetAllTutorialProgressComplete();
    int answers = 0;
    const delegateLoaded answered(screens.Get(), [&](Row<DServerCall>, int error) { answers += error == ErrorCode::SUCCESS; });
    user.GarageData().AddCar(car, answered);
    // must come first: cards of a car that the player lacks would add the car
    ASSERT_TRUE(world::Await([&] { return answers == 1; }));
    const auto won = user.GarageData().GetTypeOfCarFromGarage(car, LoanedCars::Include);
    RewardData rewards;
    rewards.AddRewards(Data_Common::CurrencyRewards().Cash(), 50000);
    rewards.AddRewards(car, won->GetNumberOfCardsToUpgrade() - won->GetNumberOfCards());
    user.InventoryData().SendRewardsToServer(rewards, answered);
    ASSERT_TRUE(world::Await([&] { return answers == 2; }));
  }
  engine::Ref<GarageGridPopup> Open(GarageGridPopupSettings settings = {}) {
    settings.RaceContext = Data_Gameplay::VersusRaces().Item(0);
    settings.OnCarSelected = {screens.Get(), [this](Row<DCar> car) { selections += car->id; }};
    settings.OnClosed = {screens.Get(), [this](engine::Ref<UIPopupBase>) { selections += "."; }};
    auto popup = UIPopupManager::Open(UIPopupType::Garage_CarsGrid, settings).As<GarageGridPopup>();
    world::Frames(3);
    return popup;
  }
  engine::Ref<GarageCarPopup> OpenCar(const std::string& id, GarageCarPopupSettings settings = {}) {
    settings.GarageViewData.SelectedCar = Data_Cars::car().Item(id);
    if (settings.GarageViewData.CarList.empty()) settings.GarageViewData.CarList = {settings.GarageViewData.SelectedCar};
    const auto garage = GarageCarPopup::Open(settings);
    EXPECT_TRUE(world::Await([&] { return garage->GarageView()->IsLoadingComplete(); }));
    EXPECT_FALSE(garage->GarageView()->CarView()->IsScrolling()) << "it is there";
    world::Play(1);
    return garage;
  }
  void TapOn(engine::Component& component, const char* name) {
    const engine::RectTransform& rect = engine::RectOf(*component.object->FindDescendant(name));
    Tap(rect.ToScreen()(rect.Rect().Center()));
    world::Play(1);
  }
  static GarageGridList& ListOf(engine::Component& component) {
    return *component.object->Get<GarageGridList>(engine::Scope::Descendants);
  }
  static std::string Shown(engine::Component& component) {  // ids from top to bottom
    std::map<float, std::string> idsByHeight;
    for (auto& view : ListOf(component).GridItemViewPool().InUse())
      idsByHeight[-view->RectTransform()->AnchoredPosition().y] = view->CarData()->id;
    std::string text;
    for (auto& [y, id] : idsByHeight) text += id + " ";
    return text;
  }
  std::string selections;
};
