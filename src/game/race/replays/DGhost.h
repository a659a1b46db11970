#pragma once
#include "engine/core/Callback.h"
#include "game/data/cars/CarUpgradeData.h"
#include "game/vehicle/assembly/VehicleDescriptor.h"

namespace engine {
class Texture;
}
namespace KovraEngine::Replays {
class Replay;
}

// One opponent: who drives, in which car, how the run ended, and its recording once that is loaded. It always has a car.
class DGhost : public DData {
 public:
  using Descriptor = KovraEngine::Vehicles::VehicleDescriptor;

  int64_t userID = 0;  // below 1: no player
  std::string level;
  std::string userName;
  std::string carID;
  std::string carData;  // the car's look: "Car=suv;Paint=..."
  int carPI = 0;
  std::string imageURL, aiAvatar;  // picture of the driver: an address, or one of the game's own
  int avatarID = 0;                // else one of those that players choose from
  int gridPosition = 0;            // from 0
  float lapTime = 0;               // s
  float distance = 0;              // m, in endless races
  int crashCount = 0;
  std::string ghostURL;    // where its recording is
  float initalDamage = 0;  // 0 to 1, that the car starts with
  std::string serverReplayID;

  DGhost() = default;
  DGhost(int64_t userID, const std::string& userName, const Descriptor& carDescriptor, int pi);

  engine::Shared<KovraEngine::Replays::Replay> Replay() const { return replayData; }
  void SetReplay(engine::Shared<KovraEngine::Replays::Replay> replay);  // takes over its time
  const Descriptor& VehicleDescriptor();
  Row<::DCar> DCar();
  void ValidateCarData();  // after carData or carID changed
  void SetAvatar(const std::string& avatarUrl, const std::string& aiAvatar, int avatarIndex);
  void SetPlayersAvatar();  // that of the player of this device
  void LoadAvatar(const engine::Callback<engine::Ref<engine::Texture>, bool>& textureLoadedCallback) const;
  void SetUpgradeData(engine::Shared<KovraEngine::CarUpgradeData> upgrades) { ghostUpgradeData = upgrades; }
  engine::Shared<KovraEngine::CarUpgradeData> GetUpgradeData();  // from its performance index unless it was given

  std::string CreateClipboardTabbedData() const;  // a row for a spreadsheet
  std::string ToString() const { return CreateClipboardTabbedData(); }

 private:
  engine::Shared<KovraEngine::Replays::Replay> replayData;
  std::optional<Descriptor> vehicleDescriptor;
  Row<::DCar> dCar;
  engine::Shared<KovraEngine::CarUpgradeData> ghostUpgradeData;
};
