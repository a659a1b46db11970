#pragma once
#include "engine/core/Event.h"
#include "engine/core/Routine.h"
#include "engine/core/Static.h"
#include "engine/core/Value.h"
#include "game/data/cars/DCar.h"
#include "game/profile/server/DServerCall.h"
#include "game/vehicle/assembly/VehicleDescriptor.h"

class FavouritePreset;
class ServerSyncTimer;
namespace KovraEngine {
class CarUpgradeData;
}
namespace KovraEngine::Vehicles {
class Vehicle;
}
namespace engine {
class Texture;
}

ENUM(UpgradeState, None = -1, NeedCards, Purchase, SpeedUp, Install, MaxLevel);

// A car that the player has: its upgrades, its damage and how it looks. The server has the last word: every change is a
// call whose answer is read here. What it said last is kept on the device, so that the garage stands before it answers.
//   UserCarData.cpp            what the server says of it, and what the device keeps
//   UserCarDataUpgrades.cpp    levels, cards, what it adds to other cars
//   UserCarDataRepair.cpp      damage, and the time until it is mended
//   UserCarDataLooks.cpp       parts, and trying them on
//   UserCarDataFavourites.cpp  looks that are kept
class UserCarData : public std::enable_shared_from_this<UserCarData> {
 public:
  using Descriptor = KovraEngine::Vehicles::VehicleDescriptor;
  using Vehicle = KovraEngine::Vehicles::Vehicle;
  using PartType = DPart::ePartType;
  using Callback = delegateLoaded;  // the call or none; -1, or what went wrong

  UserCarData(std::string guid, std::string carID);

  const std::string& GUID() const { return guid; }  // this car's own, from the server
  const std::string& CarID() const { return carID; }
  Row<::DCar> DCar() const;
  Row<DUpgradeData> UpgradeData() const { return upgradeData; }
  bool IsNew() const { return isNew; }  // the player hasn't looked at it yet
  void SetNew(bool to);
  bool IsDataInitialised() const { return isDataInitialised; }  // upgrade level and look are known
  bool IsSpecialCar() const { return isSpecialCar; }            // on loan
  void CarNoLongerOnLoan();

  void ParseServerCarData(const engine::Value& data);
  void LoadCache();
  void DeleteCache();

  // ---- upgrades
  int GetUpgradeLevel() const { return upgradeLevel; }  // -1: not known yet
  bool IsMaxUpgradeLevel() const;
  int GetNumberOfCards() const;
  int GetNumberOfCardsToUpgrade() const;
  bool CanCarBeUpgraded() const;  // it has the cards
  UpgradeState GetUpgradeState() const;
  void UpgradeCarCashAndCards(int level, const Callback& callback);  // level: the present one
  int CurrentPerformanceIndex();
  KovraEngine::CarUpgradeData GetUpgradeDataForRaces() const;

  // What the player's cars add to a stat of all cars of a type. Cars on loan add nothing.
  static float GetGlobalBonusPercent(eCarType carType, eUpgradeInfoType infoType);  // 0.1: a tenth more
  static float GetGlobalBonusStat(eCarType carType, eUpgradeInfoType infoType, float currentStatAmount);
  static void ForceRefreshAllGlobalBonuses() { globalBonuses.clear(); }

  // ---- damage, which goes down by itself
  float Damage() const;  // 0 to 1
  ::DamageState DamageState() const { return ::DCar::GetDamageState(Damage()); }
  bool IsCarDrivable() const;
  int64_t TimeRepairFinished() const { return timeRepairFinished; }  // ticks; 0: no repair runs
  int64_t TimeToRepair() const;                                      // ticks
  bool IsRepairInProgress() const { return timeRepairFinished >= 1 && !IsRepairFinished(); }
  bool IsRepairFinished() const;
  float RepairPercent() const;  // 0 to 1
  float RepairTime() const;
  int RepairCost() const;                                           // cash
  void ParseCarDamage(const engine::Value& data);                   // also of a race's start and end
  void ParseCarDamage(int damage, int64_t next, int64_t interval);  // points of 100; ticks
  void InstantRepairCar(const Callback& callback);
  void SpeedUpRepair(const Callback& callback);  // after an advert

  // ---- its look. While the player tries parts on, the look being edited stands beside the saved one.
  const Descriptor& CarCustomiseData() const { return tempCustomiseData ? *tempCustomiseData : carCustomiseData; }
  bool HasCustomiseDataChanged() const { return tempCustomiseData && !tempCustomiseData->LooksLike(carCustomiseData); }
  bool IsPreviewingPart() const { return int(previewPart) > 0; }  // one that the player doesn't own
  bool IsPartOwned(Row<DPart> part) const;
  bool IsPartInstalled(Row<DPart> part) const;
  bool IsPartNew(Row<DPart> part) const;
  // Those that are given a vehicle change what it wears, too.
  void SetPart(Row<DPart> part, engine::Ref<Vehicle> vehicle, bool canTriggerMission);
  void SetVisualsChanged(std::optional<Descriptor> descriptor);  // none: back to the saved look
  void SetVisualsChanged(const Descriptor& descriptor, engine::Ref<Vehicle> vehicle);
  void SetVisualsChanged(const std::string& visuals, engine::Ref<Vehicle> vehicle) {
    SetVisualsChanged(Descriptor(visuals), vehicle);
  }
  void SetNewCarVisualsFromServer(Descriptor descriptor, engine::Ref<Vehicle> vehicle);
  void ResetCarVisuals();
  void UndoPreviewPart(engine::Ref<Vehicle> vehicle);
  void RandomiseCar(engine::Ref<Vehicle> vehicle);
  void RandomiseCar(engine::Ref<Vehicle> vehicle, PartType partType, const std::vector<Row<DPart>>& partsToSelectFrom = {});
  Row<DPart> RandomisePart(const Descriptor& descriptor, PartType partType, std::vector<Row<DPart>> partsToSelectFrom = {}) const;
  void SendChangedVisualsToServer(const Callback& callback);
  static engine::Static<engine::Event<>> OnCustomisationVisualsChanged;

  // ---- favourite looks, in slots of which some are bought
  int InitialPreset() const { return initialPreset; }  // index of the look that it came with
  int GetAllowedFavouriteSlots() const { return allowedFavouriteSlots; }
  static int GetMaxFavouriteSlots();
  int GetFavouriteCount() const { return int(favourites.size()); }
  bool IsFavouriteSlotAvailable() const { return GetFavouriteCount() < allowedFavouriteSlots; }
  bool IsAllSlotsFull() const { return GetFavouriteCount() >= GetMaxFavouriteSlots(); }
  bool IsFavouriteSlotPurchasable() const { return allowedFavouriteSlots < GetMaxFavouriteSlots(); }
  bool CanSaveFavourite() const { return !IsAllSlotsFull() && !IsCurrentCustomiseDataInFavourites(true); }
  int GetNextFavouriteSlotCost() const;  // gold
  void PurchaseNewFavouriteSlot(const Callback& callback);
  engine::Shared<FavouritePreset> GetFavourite(int index) const;  // none: an empty slot
  engine::Ref<engine::Texture> GetFavouriteThumbnail(int index) const;
  int GetFavouriteIndexFromCustomiseData(const Descriptor& customiseData) const;  // -1: it is none
  int GetCurrentCustomiseDataFavouriteIndex() const { return GetFavouriteIndexFromCustomiseData(CarCustomiseData()); }
  bool DoesFavouriteExist(const Descriptor& customiseData) const { return GetFavouriteIndexFromCustomiseData(customiseData) >= 0; }
  bool IsFavouriteOneOfDefaults(const Descriptor& customiseData) const;
  bool IsCurrentCustomiseDataInFavourites(bool includeDefaults) const;
  void AddFavourite(const Descriptor& customiseData, engine::Ref<engine::Texture> thumb, const Callback& callback);
  void RemoveFavorite(int index, const Callback& callback);
  void ParseFavourites(const engine::Value& carData);
  void CacheFavourites() const;
  void LoadFavourites();
  void UnloadFavouriteThumbnails() const;
  void DeleteFavourites();
  static void DeleteAllFavourites();  // the pictures of all cars

  // Its picture as it looks now, for all that show it.
  void SaveCurrentThumb(engine::Owned<engine::Texture> thumb) const;

 private:
  std::string Key(const char* suffix) const { return "car_" + guid + "_" + suffix; }
  void SetInfoCache() const;
  void SetUpgradeCache() const;
  void SetDamageCache() const;
  // Asks the server. Its answer goes to the inventory first, which may take it over, then to one of the operations below.
  using Answer = void (UserCarData::*)(Row<DServerCall> item, int error, const Callback& callback);
  void Call(Row<DServerCall> call, engine::Value::List values, const Callback& callback, Answer answer);
  void OnUpgradeLevelSet(Row<DServerCall> item, int error, const Callback& callback);
  void OnCarRepaired(Row<DServerCall> item, int error, const Callback& callback);
  void OnVisualsSaved(Row<DServerCall> item, int error, const Callback& callback);
  void OnFavouritesChanged(Row<DServerCall> item, int error, const Callback& callback);
  void Resync(int error, const Callback& callback);
  void ParseDetails(Row<DServerCall> item, int error);

  std::string guid, carID;
  Row<DUpgradeData> upgradeData;
  bool isNew = false, isDataInitialised = false, isSpecialCar = false;
  int upgradeLevel = -1;
  int currentPerformanceIndex = -1;             // -1: to be worked out
  Descriptor carCustomiseData;                  // the saved look; empty: not known
  std::optional<Descriptor> tempCustomiseData;  // the look being edited
  PartType previewPart = PartType::None;
  Row<DPart> partBeforePreview;  // that it wore there; none: nothing
  int initialPreset = 0;
  engine::Shared<ServerSyncTimer> repairTimer;  // counts the damage down
  int64_t timeRepairFinished = 0;
  std::vector<engine::Shared<FavouritePreset>> favourites;
  int allowedFavouriteSlots = 0;

  static engine::Static<std::map<eCarType, std::array<float, 5>>> globalBonuses;  // by eUpgradeInfoType
};
