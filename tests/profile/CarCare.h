#pragma once
#include <vector>
#include "game/data/sheets/common/CurrencyRewards.h"
#include "game/profile/UserGarageData.h"
#include "game/profile/UserInventoryData.h"
#include "game/profile/UserTutorialData.h"
#include "tests/profile/Player.h"
#include "tests/toolkit/framework/PopupsOnly.h"
#include "toolkit/framework/UIPopupManager.h"
#include "toolkit/framework/UIScreenManager.h"
#include "toolkit/widgets/KovraButton.h"
#include "ui/garage/GarageCarPopup.h"

// A player who upgrades and repairs cars in the garage. In the server's answers, "upgrade" is the car's level in ten-thousandths of
// the highest level, and "damage" is a percentage.
struct CarCare : Player {
  // Starts a session of a player who has completed the tutorials.
  void StartAfterTutorials(const Value& profile) {
    Start(profile);
    User().TutorialData().ForceSetAllTutorialProgressComplete();
  }
  static void Give(Row<DRewardable> item, int amount) { User().InventoryData().ParseItem(item, amount); }
  static void GiveCash(int amount) { Give(Data_Common::CurrencyRewards().Cash(), amount); }
  // Opens the garage with these cars, and selects the first one.
  static engine::Ref<GarageCarPopup> OpenGarage(const std::vector<Row<DCar>>& cars) {
    GarageCarPopupSettings settings;
    settings.GarageViewData.CarList = cars;
    settings.GarageViewData.SelectedCar = cars[0];
    const engine::Ref<GarageCarPopup> garage = GarageCarPopup::Open(settings);
    world::Play(2);
    return garage;
  }
  static void Press(engine::Component& parent, const char* button) {
    parent.object->FindDescendant(button)->Get<KovraButton>()->Press();
    world::Play(1);
  }
  static engine::Ref<UIPopupBase> OpenPopup(UIPopupType type) { return UIPopupManager::Instance()->GetPopupInstance(type); }
};

// The garage of a rich player with a civic, which can be upgraded, and a damaged escort. The civic is selected.
struct CarCareOfTwoCars : CarCare {
  CarCareOfTwoCars() {
    StartAfterTutorials(existingPlayer);
    MakePopupsOnly();
    civic = User().GarageData().GetCar("g1");
    escort = User().GarageData().GetCar("g2");
    Give(civic->DCar(), 50);  // upgrade cards
    GiveCash(100'000);
    garage = OpenGarage({civic->DCar(), escort->DCar()});
  }
  engine::Ref<engine::SceneObject> Find(const char* name) const { return garage->object->FindDescendant(name); }

  engine::Shared<UserCarData> civic;
  engine::Shared<UserCarData> escort;
  engine::Ref<GarageCarPopup> garage;
};
