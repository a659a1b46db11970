// The choice of a car for a race, with some cars in the garage: ./play --demo garage
#include "app/demos/Demo.h"
#include "app/demos/DemoInterface.h"
#include "core/extensions/TextExtensions.h"
#include "engine/core/Core.h"
#include "engine/core/Value.h"
#include "game/data/DCopy.h"
#include "game/data/races/DRace.h"
#include "game/data/sheets/cars/car.h"
#include "game/data/sheets/gameplay/VersusRaces.h"
#include "game/profile/UserData.h"
#include "game/profile/UserGarageData.h"
#include "game/profile/UserInventoryData.h"
#include "game/profile/UserTutorialData.h"
#include "toolkit/framework/UIPopupManager.h"
#include "ui/garage/GarageCarPopup.h"

using namespace engine;

static Row<DCar> CarNamed(const std::string& id) {
  const Row<DCar> car = Data_Cars::car().Item(id);
  if (!car) throw std::invalid_argument("unknown car: " + id);
  return car;
}

// Adds a car to the garage. upgrade: in ten-thousandths of the highest level. state: members as in the server's responses, such as
// its damage in percent
static void AddOwnedCar(Row<DCar> car, int upgrade, Value::Map state = {}) {
  state["name"] = car->id;
  state["upgrade"] = upgrade;
  state["display"] = car->GetDefaultSerializedDescriptor();
  Storage::User().GarageData().ParseCar("own " + car->id, state);
}

static void AddOwnedCars() {
  AddOwnedCar(CarNamed("civic"), /*upgrade=*/10000);
  AddOwnedCar(CarNamed("challenger1970"), 3000);
  AddOwnedCar(CarNamed("escort"), 0, {{"damage", 100}});
  AddOwnedCar(CarNamed("gtx"), 5000, {{"damage", 40}});
  AddOwnedCar(CarNamed("nemesis"), 0, {{"loanExpires", 1}});  // any value means that the car is on loan
  // Only the challenger has enough upgrade cards for its next upgrade.
  for (const char* id : {"civic", "escort", "gtx", "nemesis"}) Storage::User().InventoryData().ParseItem(CarNamed(id), 7);
  Storage::User().InventoryData().ParseItem(CarNamed("challenger1970"), 500);
}

static void OpenGrid() {
  GarageGridPopupSettings settings;
  settings.RaceContext = Data_Gameplay::VersusRaces().Item(0);
  UIPopupManager::Open(UIPopupType::Garage_CarsGrid, settings);
}

// Shows the first car. The player can switch to the other ones, or to all cars of the game if there is only one.
static void OpenCars(const std::vector<Row<DCar>>& cars) {
  GarageCarPopupSettings settings;
  if (cars.size() > 1) settings.GarageViewData.CarList = cars;
  else settings.GarageViewData.CarList = {DCar::AllCars().begin(), DCar::AllCars().end()};
  settings.GarageViewData.SelectedCar = cars.front();
  settings.GarageViewData.AllowRace = true;
  GarageCarPopup::Open(settings);
}

// argument: cars and a language, such as "gtx,mini:de"
static PictureAfter Begin(const std::string& argument) {
  const std::vector<std::string> parts = Norv::Extensions::Split(argument, ':');
  const std::string& choice = parts[0];
  if (parts.size() > 1 && !SetLanguage(parts[1])) throw std::invalid_argument("unknown language: " + parts[1]);
  MakeInterface();
  UserTutorialData& tutorials = Storage::User().TutorialData();
  if (choice == "new") tutorials.SetTutorialProgress(Tutorial::VersusRace1, /*step=*/1);  // the first race has yet to be driven
  else tutorials.ForceSetAllTutorialProgressComplete();

  if (choice.empty() || choice == "new") {
    AddOwnedCars();
    OpenGrid();
    return PictureAfter{3};
  }
  std::vector<Row<DCar>> cars;
  for (const std::string& id : Norv::Extensions::Split(choice, ',')) cars.push_back(CarNamed(id));
  if (cars.size() == 1) AddOwnedCars();  // the selected car may be one that the player doesn't own
  else
    for (const Row<DCar>& car : cars) AddOwnedCar(car, 3000);
  OpenCars(cars);
  return PictureAfter{2};
}

static const Demo garage("garage",
    "the car selection before a race; garage:gtx shows one car, garage:gtx,mini several,\n"
    "garage:gtx:de is in German, garage:new shows the tutorial of the first race",
    &Begin);
