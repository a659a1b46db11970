/*
 * Holds an opponent for a race: a driver with name and avatar, a car in serialized form and, if
 * there is one, a replay. The serialized car is the source from which the descriptor and the car's
 * data row are derived on first use and then kept. ValidateCarData drops these two and fills in a
 * missing car, so it has to follow each change of carData.
 */
#include "game/race/replays/DGhost.h"
#include "core/SuperString.h"
#include "engine/core/Text.h"
#include "game/data/sheets/cars/car.h"
#include "game/data/sheets/ui/Copy/GameEnd.h"
#include "game/meta/events/OpponentData.h"
#include "game/profile/Storage.h"
#include "game/profile/UserData.h"
#include "game/race/replays/Replay.h"
#include "toolkit/assets/Assets.h"

DGhost::DGhost(int64_t id, const std::string& name, const Descriptor& carDescriptor, int pi)
    : userID(id), userName(name), carData(carDescriptor.Serialize()), carPI(pi) {
  // Has to come before ValidateCarData, which falls back on this ID if the serialized car is
  // empty.
  if (const Row<::DCar> car = carDescriptor.CarData()) carID = car->id;
  if (userID == Storage::User().UserID()) userName = NameOfPlayer();
  ValidateCarData();
}

// ---- driver

std::string DGhost::NameOfPlayer() { return engine::ToUpper(UICopy::GameEnd_You()->copy()); }

void DGhost::SetAvatar(const std::string& avatarUrl, const std::string& builtInAvatar, int avatarIndex) {
  imageURL = avatarUrl;
  aiAvatar = builtInAvatar;
  avatarID = avatarIndex;
}

void DGhost::SetPlayersAvatar() { SetAvatar(Storage::User().AvatarUrl(), "", Storage::User().InBuiltAvatarID()); }

// Leaves userID as it is, so LoadAvatar still goes by the ghost's own ID; this is why the player's
// avatar is copied into the fields that it reads.
void DGhost::ShowAsPlayer(const std::string& look) {
  carData = look;
  ValidateCarData();
  userName = NameOfPlayer();
  SetPlayersAvatar();
}

void DGhost::LoadAvatar(const engine::Callback<engine::Ref<engine::Texture>, bool>& loaded) const {
  if (!loaded) return;
  // The first source that applies wins: the player's own profile, then the URL, the named built-in
  // picture and finally the index, which needs no check. The last two call back before this
  // returns.
  if (userID == Storage::User().UserID()) Storage::User().GetProfileAvatar(loaded);
  else if (!imageURL.empty()) OpponentData::GetOpponentAvatarTexture(imageURL, loaded);
  else if (!aiAvatar.empty()) loaded(Assets::LoadTexture(ResourceDirectory::uiOpponentAvatars, aiAvatar), /*isBuiltIn=*/true);
  else loaded(Assets::LoadInBuiltAvatar(avatarID), /*isBuiltIn=*/true);
}

// ---- car

void DGhost::ValidateCarData() {
  dCar = nullptr;
  vehicleDescriptor.reset();
  if (!carData.empty()) return;
  if (const Row<::DCar> car = Data_Cars::car().Item(carID)) carData = car->GetDefaultSerializedDescriptor();
  // The random car is stored, not just returned, so that the ghost keeps the same one from then
  // on.
  if (carData.empty()) carData = Descriptor::Random().Serialize();
}

const DGhost::Descriptor& DGhost::VehicleDescriptor() {
  // The reference is valid only until ValidateCarData resets the descriptor.
  if (!vehicleDescriptor) vehicleDescriptor.emplace(carData);
  return *vehicleDescriptor;
}

Row<::DCar> DGhost::DCar() {
  if (!dCar) dCar = VehicleDescriptor().CarData();
  return dCar;
}

engine::Shared<KovraEngine::CarUpgradeData> DGhost::GetUpgradeData() {
  // Without a car this returns null and tries again on the next call; once built, the same object
  // is shared by all callers.
  if (!ghostUpgradeData && DCar()) {
    const KovraEngine::CarUpgradeData upgrades = KovraEngine::CarUpgradeData::ForPerformanceIndex(DCar(), carPI);
    ghostUpgradeData = engine::MakeShared<KovraEngine::CarUpgradeData>(upgrades);
  }
  return ghostUpgradeData;
}

// ---- recording

void DGhost::SetReplay(engine::Shared<KovraEngine::Replays::Replay> replay) {
  replayData = replay;
  if (!replay) return;
  // A lap time of 0 means that the replay ends before the finish, so its length counts instead:
  // one that stops after 40 s gives 40. Removing the replay leaves the old time in place.
  const bool hasFinished = replay->LapTime() > 0;
  lapTime = hasFinished ? replay->LapTime() : replay->Duration();
}

// ---- not called by the game yet

std::string DGhost::CreateClipboardTabbedData() const {
  // The order of the columns is fixed here, and the last one is followed by a tab as well.
  return StringCollider::SuperString::Format(id, "\t", level, "\t", gridPosition, "\t", carPI, "\t", lapTime, "\t", userName, "\t",
      userID, "\t", avatarID, "\t", carID, "\t", carData, "\t", crashCount, "\t");
}
