#pragma once
#include <array>
#include <cstdint>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <vector>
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

// What has to be done for a car's next level. SpeedUp and Install belong to upgrades that take time, which no car has.
ENUM(UpgradeState, None = -1, NeedCards, Purchase, SpeedUp, Install, MaxLevel);

// A car of the player: its upgrades, damage and look. The server is authoritative: every change is a server call whose response is
// parsed here. The last known state is cached on the device, so that the garage can be shown before the server responds.
//
// A car's look is a Descriptor, which lists the parts. Names have several words for it:
//   Visuals, CustomiseData       the current look
//   Favourite, Preset, Bodykit   a look that the player has saved
//
//   UserCarData.cpp            identity, server responses, local cache, and how requests are sent
//   UserCarDataUpgrades.cpp    levels, cards, and bonuses for other cars
//   UserCarDataRepair.cpp      damage and the time until it is repaired
//   UserCarDataLooks.cpp       parts, and previewing them
//   UserCarDataFavourites.cpp  saved looks
class UserCarData : public std::enable_shared_from_this<UserCarData> {
 public:
  using Descriptor = KovraEngine::Vehicles::VehicleDescriptor;
  using Vehicle = KovraEngine::Vehicles::Vehicle;
  using PartType = DPart::ePartType;
  using Callback = delegateLoaded;  // takes the call or null, and ErrorCode::SUCCESS or the error

  UserCarData(std::string guid, std::string carID);

  const std::string& GUID() const { return guid; }  // unique id of this car, from the server
  const std::string& CarID() const { return carID; }
  Row<::DCar> DCar() const;
  Row<DUpgradeData> UpgradeData() const { return upgradeData; }
  bool IsNew() const { return isNew; }  // the player hasn't looked at it yet
  void SetNew(bool newValue);
  bool IsDataInitialised() const { return isDataInitialised; }  // upgrade level and look are known
  bool IsSpecialCar() const { return isSpecialCar; }            // the car is only lent to the player
  void CarNoLongerOnLoan();                                     // the player keeps the car that was lent

  // ---- server responses and local cache
  void ParseServerCarData(const engine::Value& data);                     // everything that the response has about the car
  void ParseCarDamage(const engine::Value& data);                         // data: the car's details, or a race's start or end
  void ParseCarDamage(int damage, int64_t nextRepair, int64_t interval);  // damage in percent; times in ticks
  void ParseFavourites(const engine::Value& carData);
  void SetNewCarVisualsFromServer(Descriptor descriptor, engine::Ref<Vehicle> vehicle);  // replaces the car's look
  void LoadCache();
  void DeleteCache();

  // ---- upgrades
  int GetUpgradeLevel() const { return upgradeLevel; }  // -1: not known yet
  bool IsMaxUpgradeLevel() const;
  int GetNumberOfCards() const;
  int GetNumberOfCardsToUpgrade() const;
  bool CanCarBeUpgraded() const;  // there are enough cards for the next level
  UpgradeState GetUpgradeState() const;
  void UpgradeCarCashAndCards(int level, const Callback& callback);  // level: the current level; fails if it has changed
  int CurrentPerformanceIndex() const;
  KovraEngine::CarUpgradeData GetUpgradeDataForRaces() const;

  // Bonus that the player's cars add to a stat of all cars of a type. Cars on loan add nothing.
  static float GetGlobalBonusPercent(eCarType carType, eUpgradeInfoType infoType);                        // 0.1: +10 %
  static float GetGlobalBonusStat(eCarType carType, eUpgradeInfoType infoType, float currentStatAmount);  // including the bonus
  static void ForceRefreshAllGlobalBonuses() { globalBonuses.clear(); }

  // ---- damage, which is repaired over time
  float Damage() const;  // 0 to 1
  ::DamageState DamageState() const { return ::DCar::GetDamageState(Damage()); }
  bool IsCarDrivable() const;
  int64_t TimeRepairFinished() const { return timeRepairFinished; }  // ticks; 0: no repair runs
  int64_t TimeToRepair() const;                                      // ticks
  bool IsRepairInProgress() const { return timeRepairFinished >= 1 && !IsRepairFinished(); }
  bool IsRepairFinished() const;
  float RepairPercent() const;  // the share of the car that is intact, from 0 to 1; always 1 if no repair runs
  int RepairCost() const;       // cash
  void InstantRepairCar(const Callback& callback);
  void SpeedUpRepair(const Callback& callback);  // after watching an advert

  // ---- look. While the player edits it, the edited look exists beside that of the server.
  const Descriptor& CarCustomiseData() const { return tempCustomiseData ? *tempCustomiseData : carCustomiseData; }
  bool HasCustomiseDataChanged() const { return tempCustomiseData && !tempCustomiseData->LooksLike(carCustomiseData); }
  bool IsPreviewingPart() const { return previewPart != PartType::None; }  // a part that the player doesn't own
  bool IsPartOwned(Row<DPart> part) const;
  bool IsPartInstalled(Row<DPart> part) const;
  bool IsPartNew(Row<DPart> part) const;
  // Functions that take a vehicle also apply the change to it, unless it is null.
  void SetPart(Row<DPart> part, engine::Ref<Vehicle> vehicle);  // only previews a part that the player doesn't own
  void UndoPreviewPart(engine::Ref<Vehicle> vehicle);
  // In spite of their name, these functions set the edited look.
  void SetVisualsChanged(std::optional<Descriptor> descriptor);  // nullopt ends editing
  void SetVisualsChanged(const Descriptor& descriptor, engine::Ref<Vehicle> vehicle);
  void SetVisualsChanged(const std::string& visuals, engine::Ref<Vehicle> vehicle) {
    SetVisualsChanged(Descriptor(visuals), vehicle);
  }
  void ResetCarVisuals();  // ends editing and previews
  // Replaces the installed parts by random other parts that the player owns. An empty list doesn't restrict the choice. `vehicle`
  // must not be null.
  void RandomiseCar(engine::Ref<Vehicle> vehicle);
  void RandomiseCar(engine::Ref<Vehicle> vehicle, PartType partType, const std::vector<Row<DPart>>& partsToSelectFrom = {});
  void SendChangedVisualsToServer(const Callback& callback);             // calls back at once if the look is unchanged
  static engine::Static<engine::Event<>> OnCustomisationVisualsChanged;  // the edited look of any car has changed, or editing ended
  // Stores the thumbnail of the current look for all views that show the car.
  void SaveCurrentThumb(engine::Owned<engine::Texture> thumb) const;

  // ---- slots for favourite looks, some of which have to be bought
  int GetAllowedFavouriteSlots() const { return allowedFavouriteSlots; }
  static int GetMaxFavouriteSlots();
  bool IsFavouriteSlotAvailable() const { return GetFavouriteCount() < allowedFavouriteSlots; }
  bool IsAllSlotsFull() const { return GetFavouriteCount() >= GetMaxFavouriteSlots(); }
  bool IsFavouriteSlotPurchasable() const { return allowedFavouriteSlots < GetMaxFavouriteSlots(); }
  int GetNextFavouriteSlotCost() const;  // gold
  void PurchaseNewFavouriteSlot(const Callback& callback);

  // ---- favourite looks
  int GetFavouriteCount() const { return int(favourites.size()); }
  engine::Shared<FavouritePreset> GetFavourite(int index) const;                  // null for an empty slot
  int GetFavouriteIndexFromCustomiseData(const Descriptor& customiseData) const;  // -1 if it isn't a favourite
  bool DoesFavouriteExist(const Descriptor& customiseData) const { return GetFavouriteIndexFromCustomiseData(customiseData) >= 0; }
  // If the look is a favourite already, the callback is called at once, with a null call.
  void AddFavourite(const Descriptor& customiseData, engine::Ref<engine::Texture> thumb, const Callback& callback);
  void RemoveFavorite(int index, const Callback& callback);
  void UnloadFavouriteThumbnails() const;
  static void DeleteAllFavourites();  // deletes the thumbnails of all cars' favourites, but not the favourites

  // ---- the look that the car came with. The player always has it, so it can't be saved as a favourite.
  int InitialPreset() const { return initialPreset; }  // index of this look among the model's looks
  bool IsFavouriteOneOfDefaults(const Descriptor& customiseData) const;
  // Returns true if the current look is a favourite, or if the car came with it.
  bool IsCurrentCustomiseDataInFavourites() const;
  bool CanSaveFavourite() const { return !IsAllSlotsFull() && !IsCurrentCustomiseDataInFavourites(); }

  // ---- not called by the game yet
  float RepairTime() const;  // min, for the current damage
  engine::Ref<engine::Texture> GetFavouriteThumbnail(int index) const;
  int GetCurrentCustomiseDataFavouriteIndex() const { return GetFavouriteIndexFromCustomiseData(CarCustomiseData()); }

 private:
  // ---- requests
  // Sends a server call. The inventory parses the response first and may end its processing; otherwise `handler` handles it.
  using ResponseHandler = void (UserCarData::*)(Row<DServerCall> item, int error, const Callback& callback);
  void Call(Row<DServerCall> call, engine::Value::List values, const Callback& callback, ResponseHandler handler);
  void OnUpgradeLevelSet(Row<DServerCall> item, int error, const Callback& callback);
  void OnCarRepaired(Row<DServerCall> item, int error, const Callback& callback);
  void OnVisualsSaved(Row<DServerCall> item, int error, const Callback& callback);
  void OnFavouritesChanged(Row<DServerCall> item, int error, const Callback& callback);
  // These two are called when the server knows another state of the car than the game. They fetch the car again, and then call
  // back.
  void ResyncUpgrade(int error, const Callback& callback);
  void ResyncRepair(int error, const Callback& callback);

  // ---- server responses and local cache
  void ParseDetails(Row<DServerCall> item, int error);
  void ParseUpgrade(Row<DServerCall> item, int error);  // also updates the player's level and the global bonuses
  std::string Key(const char* suffix) const { return "car_" + guid + "_" + suffix; }
  void SetInfoCache() const;
  void SetUpgradeCache() const;
  void SetDamageCache() const;
  void CacheFavourites() const;
  void LoadFavourites();
  void DeleteFavourites();

  // ---- identity
  std::string guid;
  std::string carID;
  bool isNew = false;
  bool isDataInitialised = false;
  bool isSpecialCar = false;

  // ---- upgrades
  void SetUpgradeLevel(int level);
  Row<DUpgradeData> upgradeData;
  int upgradeLevel = -1;
  mutable std::optional<int> currentPerformanceIndex;  // calculated at its first use; nullopt: not yet

  using Bonuses = std::array<float, size_t(eUpgradeInfoType::MAX)>;  // by eUpgradeInfoType; 0.1: +10 %
  static Bonuses CalculateGlobalBonuses(eCarType carType);
  static engine::Static<std::map<eCarType, Bonuses>> globalBonuses;  // calculated at their first use

  // ---- damage
  engine::Shared<ServerSyncTimer> repairTimer;  // counts the damage down, from up to 100 % to 0; null: the car is undamaged
  int64_t timeRepairFinished = 0;

  // ---- look
  void CountCustomisation();  // for missions that require the player to customise a car
  // Returns a random part of the type, or of the given parts, that the player owns and that isn't installed; null: there is none.
  Row<DPart> RandomisePart(const Descriptor& descriptor, PartType partType, std::vector<Row<DPart>> parts = {}) const;
  Descriptor carCustomiseData;                  // the look according to the server; empty if unknown
  std::optional<Descriptor> tempCustomiseData;  // the look being edited
  PartType previewPart = PartType::None;        // type of the part that the player tries on without owning it
  Row<DPart> partBeforePreview;                 // the part that the preview replaced; null if there was none

  // ---- favourite looks
  int initialPreset = 0;
  std::vector<engine::Shared<FavouritePreset>> favourites;
  int allowedFavouriteSlots = 0;
};
