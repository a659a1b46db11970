#pragma once
#include <cstdint>
#include <optional>
#include <string>
#include "engine/core/Callback.h"
#include "game/data/cars/CarUpgradeData.h"
#include "game/vehicle/assembly/VehicleDescriptor.h"

namespace engine {
class Texture;
}
namespace KovraEngine::Replays {
class Replay;
}

// A driver in a race, with the car, the result and the recording of the drive. Other players take part by their recordings, hence
// the name; but AI drivers and the player on this device are described in the same way. The inherited id names the character of an
// AI driver, or a saved recording.
class DGhost : public DData {
 public:
  using Descriptor = KovraEngine::Vehicles::VehicleDescriptor;

  DGhost() = default;
  DGhost(int64_t id, const std::string& name, const Descriptor& carDescriptor, int pi);

  // ---- driver
  int64_t userID = 0;  // values below 1 mean no player
  std::string userName;
  // The driver's picture. LoadAvatar shows the first of these that is set; the player on this device has the profile's picture.
  std::string imageURL;
  std::string aiAvatar;  // name of a built-in picture
  int avatarID = 0;      // index of a picture that players can choose

  static std::string NameOfPlayer();  // "YOU": the name that the player on this device has in lists of drivers
  void SetAvatar(const std::string& avatarUrl, const std::string& builtInAvatar, int avatarIndex);
  void SetPlayersAvatar();                     // uses the avatar of the player on this device
  void ShowAsPlayer(const std::string& look);  // the player's own earlier run; look: as in carData
  // Loads the driver's picture. The callback's flag is true for pictures that belong to the game.
  void LoadAvatar(const engine::Callback<engine::Ref<engine::Texture>, bool>& loaded) const;

  // ---- car
  std::string carID;
  std::string carData;  // the car's look, like "Car=suv;Paint=..."
  int carPI = 0;
  float initalDamage = 0;  // damage of the car at the start, 0 to 1; misspelt in the stored data, too

  // Call this after changing carData or carID. Without carData, the car gets its default look; without both, it is random.
  void ValidateCarData();
  const Descriptor& VehicleDescriptor();  // the car's look
  Row<::DCar> DCar();                     // the car's model
  void SetUpgradeData(engine::Shared<KovraEngine::CarUpgradeData> upgrades) { ghostUpgradeData = upgrades; }
  engine::Shared<KovraEngine::CarUpgradeData> GetUpgradeData();  // derived from carPI unless set explicitly

  // ---- result
  std::string level;
  int gridPosition = 0;  // from 0
  float lapTime = 0;     // s; length of the recording if the driver hasn't finished
  float distance = 0;    // m, in endless races
  int crashCount = 0;

  // ---- recording
  std::string ghostURL;                                                               // its address on the server
  std::string serverReplayID;                                                         // its id on the server
  engine::Shared<KovraEngine::Replays::Replay> Replay() const { return replayData; }  // null until it is loaded
  void SetReplay(engine::Shared<KovraEngine::Replays::Replay> replay);                // also sets lapTime

  // ---- not called by the game yet
  std::string CreateClipboardTabbedData() const;  // a row for a spreadsheet
  std::string ToString() const { return CreateClipboardTabbedData(); }

 private:
  engine::Shared<KovraEngine::Replays::Replay> replayData;
  engine::Shared<KovraEngine::CarUpgradeData> ghostUpgradeData;
  // Read from carData at the first use.
  std::optional<Descriptor> vehicleDescriptor;
  Row<::DCar> dCar;
};
