#pragma once
#include "core/UnbiasedTime.h"
#include "engine/core/Assets.h"
#include "game/data/sheets/cars/car.h"
#include "game/profile/UserGarageData.h"
#include "game/profile/UserInventoryData.h"
#include "game/profile/UserStoreData.h"
#include "game/profile/UserTutorialData.h"
#include "tests/ServerAnswers.h"
#include "tests/toolkit/framework/Interface.h"
#include "ui/home/HomeScreen.h"
#include "ui/store/HomeStoreModule.h"

// The store's tab, for a new player on the game's own server.
struct StoreTab : Interface {
  engine::Ref<HomeStoreModule> tab;
  engine::Ref<PanelScroller> list;
  StoreTab() {
    SignIn();
    Go(UIScreenType::Home);
    tab = engine::Templates::Make("home/HomeStoreModule", screens->Canvas()->object)->Get<HomeStoreModule>();  // without its screen
    list = tab->object->Get<PanelScroller>();
  }

  // ---- the tab
  void Open() {
    tab->SetVisible(true, Transition::Instant);
    world::Play(.5);
  }
  bool Shows(const char* part) { return tab->object->FindDescendant(part)->IsActive(); }

  // `Interface` replaces the home screen by a simple one. Loads the game's own, goes from its race tab to the store, and returns
  // the store's tab.
  engine::Ref<engine::SceneObject> GoToRealHome() {
    engine::Templates::SetText("screens/HomeScreen", engine::ReadAsset("templates/screens/HomeScreen.json"));
    Storage::User().TutorialData().SetAllTutorialsAsCompleted();
    Go(UIScreenType::Rewards);  // leaves the simple home screen, so that the next line loads the real one
    Go(UIScreenType::Home);
    EXPECT_TRUE(world::Await([] { return !UIScreenManager::Transitioning(); }));
    UIPopupManager::CloseAllActivePopups();
    const auto home = UIScreenManager::GetCurrentScreenInstance<HomeScreen>();
    home->SelectTab(MainNavModules::Store);
    world::Play(2);
    return home->StoreModule()->object;
  }

  // ---- the player and the store's data
  static UserStoreData& Store() { return Storage::User().StoreData(); }
  static void SetTime(int64_t ticks) { UnbiasedTime::ApplyCustomTimeOffset(ticks); }  // ticks: as in UnbiasedTime::Now
  static void Give(eCurrencyType currency, int amount) {
    AwaitSuccess([&](auto answer) { Storage::User().InventoryData().ChangeCurrencyAmount(currency, amount, answer); });
  }
  // Gives the player a car, and fetches the upgrade cards that the store then sells for it.
  static void StockCards() {
    AwaitSuccess([](auto answer) { Storage::User().GarageData().AddCar(Data_Cars::car().civic(), answer); });
    AwaitSuccess([](auto answer) { Store().RefreshStoreNow(answer); });
  }
};
