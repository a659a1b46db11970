// The choice of a car for a race, with some cars in the garage: ./play --demo garage
#include "app/demos/Demo.h"
#include "app/demos/DemoInterface.h"
#include "engine/core/Core.h"
#include "engine/core/Split.h"
#include "game/data/sheets/cars/car.h"
#include "game/data/sheets/gameplay/VersusRaces.h"
#include "game/profile/UserData.h"
#include "game/profile/UserGarageData.h"
#include "game/profile/UserInventoryData.h"
#include "game/profile/UserTutorialData.h"
#include "toolkit/framework/UIPopupManager.h"
#include "ui/garage/GarageCarPopup.h"

using namespace engine;

namespace {

Row<DCar> CarNamed(const std::string& id) {
  const Row<DCar> car = Data_Cars::car().Item(id);
  if (!car) throw std::invalid_argument("unknown car: " + id);
  return car;
}

// ---- the player's cars

struct OwnedCar {
  std::string id;
  int upgradePercent = 0;  // of the highest upgrade
  int damagePercent = 0;
  int upgradeCards = 0;
  bool isOnLoan = false;
};

void AddToGarage(const OwnedCar& owned) {
  const Row<DCar> car = CarNamed(owned.id);
  // As in the server's responses, which have the upgrade in ten-thousandths.
  Value::Map state{{"name", car->id}, {"display", car->GetDefaultSerializedDescriptor()}, {"upgrade", owned.upgradePercent * 100},
      {"damage", owned.damagePercent}};
  if (owned.isOnLoan) state["loanExpires"] = 1;  // any value means that the car is on loan
  Storage::User().GarageData().ParseCar("own " + car->id, state);
  Storage::User().InventoryData().ParseItem(car, owned.upgradeCards);
}

void AddSampleCars() {
  AddToGarage({.id = "civic", .upgradePercent = 100, .upgradeCards = 7});
  AddToGarage({.id = "challenger1970", .upgradePercent = 30, .upgradeCards = 500});  // enough cards for the next upgrade
  AddToGarage({.id = "escort", .damagePercent = 100, .upgradeCards = 7});
  AddToGarage({.id = "gtx", .upgradePercent = 50, .damagePercent = 40, .upgradeCards = 7});
  AddToGarage({.id = "nemesis", .upgradeCards = 7, .isOnLoan = true});
}

// ---- the popups

PictureAfter ShowGarage() {
  AddSampleCars();
  GarageGridPopupSettings settings;
  settings.RaceContext = Data_Gameplay::VersusRaces().Item(0);
  UIPopupManager::Open(UIPopupType::Garage_CarsGrid, settings);
  return PictureAfter{3};
}

// Shows the selected car. The player can switch to the others.
PictureAfter ShowCars(const std::vector<Row<DCar>>& cars, Row<DCar> selected) {
  GarageCarPopupSettings settings;
  settings.GarageViewData.CarList = cars;
  settings.GarageViewData.SelectedCar = selected;
  settings.GarageViewData.AllowRace = true;
  GarageCarPopup::Open(settings);
  return PictureAfter{2};
}

// Shows a car that the player may not own, among all cars of the game.
PictureAfter ShowSingleCar(const std::string& id) {
  AddSampleCars();
  const std::vector<Row<DCar>> allCars(DCar::AllCars().begin(), DCar::AllCars().end());
  return ShowCars(allCars, CarNamed(id));
}

PictureAfter ShowOwnedCars(const std::vector<std::string>& ids) {
  std::vector<Row<DCar>> cars;
  for (const std::string& id : ids) {
    AddToGarage({.id = id, .upgradePercent = 30});
    cars.push_back(CarNamed(id));
  }
  return ShowCars(cars, cars.front());
}

// argument: cars and a language, such as "gtx,mini:de"
PictureAfter Begin(const std::string& argument) {
  const std::vector<std::string> parts = engine::Split(argument, ':');
  if (parts.size() > 1 && !SetLanguage(parts[1])) throw std::invalid_argument("unknown language: " + parts[1]);
  MakeInterface();

  const std::string& choice = parts[0];
  UserTutorialData& tutorials = Storage::User().TutorialData();
  if (choice == "new") tutorials.SetTutorialProgress(Tutorial::VersusRace1, /*step=*/1);  // the first race has yet to be driven
  else tutorials.ForceSetAllTutorialProgressComplete();

  if (choice.empty() || choice == "new") return ShowGarage();
  const std::vector<std::string> ids = engine::Split(choice, ',');
  return ids.size() == 1 ? ShowSingleCar(choice) : ShowOwnedCars(ids);
}

const Demo demo("garage",
    "the car selection before a race; garage:gtx shows one car, garage:gtx,mini several,\n"
    "garage:gtx:de is in German, garage:new shows the tutorial of the first race",
    &Begin);

}  // namespace
