#include "profile/UserCarData.h"
#include "data/cars/DUpgradeData.h"
#include "data/sheets/cars/car.h"
#include "profile/ServerSyncTimer.h"
#include "ui/garage/FavouritePreset.h"

engine::Static<engine::Event<>> UserCarData::OnCustomisationVisualsChanged;
engine::Static<std::map<eCarType, std::array<float, 5>>> UserCarData::globalBonuses;
engine::Static<std::vector<std::string>> UserCarData::CurrentPathsWritingOut;

UserCarData::UserCarData(std::string guid, std::string carID) : guid(std::move(guid)), carID(std::move(carID)) {}
