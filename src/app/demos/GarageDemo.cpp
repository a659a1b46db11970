// The choice of a car for a race, with some cars in the garage.
#include "app/demos/Demo.h"
#include "app/demos/DemoStage.h"
#include "core/Timers.h"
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

static float Begin(const std::string& argument) {
  const std::vector<std::string> parts = Norv::Extensions::Split(argument, ':');
  const std::string choice = parts[0];
  if (const auto language = parts.size() > 1 ? EnumNames<DCopy::eLanguage>::Find(parts[1]) : std::nullopt)
    DCopy::SetLanguage(*language);
  UserData& user = Storage::User();
  // In step 1, the first race has yet to be driven.
  if (choice == "new") user.TutorialData().SetTutorialProgress(Tutorial::VersusRace1, 1);
  else user.TutorialData().ForceSetAllTutorialProgressComplete();
  std::vector<std::string> ownedCars = {R"({"name": "civic", "upgrade": 10000})", R"({"name": "challenger1970", "upgrade": 3000})",
      R"({"name": "escort", "upgrade": 0, "damage": 100})", R"({"name": "gtx", "upgrade": 5000, "damage": 40})",
      R"({"name": "nemesis", "upgrade": 0, "loanExpires": 1})"};
  const std::vector<std::string> carIds = Norv::Extensions::Split(choice, ',');
  if (carIds.size() > 1) ownedCars.clear();
  if (carIds.size() > 1)
    for (const std::string& id : carIds) ownedCars.push_back(R"({"name": ")" + id + R"(", "upgrade": 3000})");
  for (const std::string& text : ownedCars) {
    const Value car = ReadJson(text);
    const Row<DCar> data = Data_Cars::car().Item(car["name"].AsText());
    if (!data) continue;
    Value::Map fields = car.AsMap();
    fields["display"] = data->GetDefaultSerializedDescriptor();
    bool isNew = false;
    user.GarageData().ParseCar("own " + data->id, fields, isNew);
    user.InventoryData().ParseItem(data, data->id == "challenger1970" ? 500 : 7);
  }
  Timers::Instance();
  MakeInterface();
  if (!choice.empty() && choice != "new") {
    for (const std::string& id : carIds)
      if (!Data_Cars::car().Item(id)) throw std::invalid_argument("unknown car: " + id);
    GarageCarPopupSettings carSettings;
    if (carIds.size() == 1) carSettings.GarageViewData.CarList = {DCar::AllCars().begin(), DCar::AllCars().end()};
    else
      for (const std::string& id : carIds) carSettings.GarageViewData.CarList.push_back(Data_Cars::car().Item(id));
    carSettings.GarageViewData.SelectedCar = Data_Cars::car().Item(carIds[0]);
    carSettings.GarageViewData.AllowRace = true;
    GarageCarPopup::Open(carSettings);
    return 2;
  }
  GarageGridPopupSettings settings;
  settings.RaceContext = Data_Gameplay::VersusRaces().Item(0);
  UIPopupManager::Open(UIPopupType::Garage_CarsGrid, settings);
  return 3;
}

static const Demo garage("garage",
    "the car selection before a race; garage:gtx shows one car, garage:gtx,mini several,\n"
    "garage:gtx:de is in German, garage:new shows the tutorial of the first race",
    &Begin);
