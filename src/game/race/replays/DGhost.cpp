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

DGhost::DGhost(int64_t userID, const std::string& userName, const Descriptor& carDescriptor, int pi)
    : userID(userID), userName(userName), carData(carDescriptor.Serialize()), carPI(pi) {
  if (const Row<::DCar> car = carDescriptor.CarData()) carID = car->id;
  if (userID == Storage::User().UserID()) this->userName = engine::ToUpper(UICopy::GameEnd_You()->copy());
  ValidateCarData();
}

void DGhost::SetReplay(engine::Shared<KovraEngine::Replays::Replay> replay) {
  replayData = replay;
  if (!replay) return;
  const bool hasFinished = replay->LapTime() > 0;
  lapTime = hasFinished ? replay->LapTime() : replay->Duration();
}

const DGhost::Descriptor& DGhost::VehicleDescriptor() {
  return vehicleDescriptor ? *vehicleDescriptor : vehicleDescriptor.emplace(carData);
}
Row<::DCar> DGhost::DCar() {
  if (!dCar) dCar = VehicleDescriptor().CarData();
  return dCar;
}

void DGhost::ValidateCarData() {
  dCar = nullptr;
  vehicleDescriptor.reset();
  if (!carData.empty()) return;
  if (const Row<::DCar> car = Data_Cars::car().Item(carID)) carData = car->GetDefaultSerializedDescriptor();
  if (carData.empty()) carData = Descriptor::Random().Serialize();
}

void DGhost::SetAvatar(const std::string& avatarUrl, const std::string& avatarName, int avatarIndex) {
  imageURL = avatarUrl;
  aiAvatar = avatarName;
  avatarID = avatarIndex;
}

void DGhost::SetPlayersAvatar() { SetAvatar(Storage::User().AvatarUrl(), "", Storage::User().InBuiltAvatarID()); }

void DGhost::ShowAsPlayer(const std::string& look) {
  carData = look;
  ValidateCarData();
  userName = UICopy::GameEnd_You()->copy();
  SetPlayersAvatar();
}

void DGhost::LoadAvatar(const engine::Callback<engine::Ref<engine::Texture>, bool>& loaded) const {
  if (!loaded) return;
  if (userID == Storage::User().UserID()) Storage::User().GetProfileAvatar(loaded);
  else if (!imageURL.empty()) OpponentData::GetOpponentAvatarTexture(imageURL, loaded);
  else if (!aiAvatar.empty()) loaded(Assets::LoadTexture(ResourceDirectory::uiOpponentAvatars, aiAvatar), true);
  else loaded(Assets::LoadInBuiltAvatar(avatarID), true);
}

engine::Shared<KovraEngine::CarUpgradeData> DGhost::GetUpgradeData() {
  if (!ghostUpgradeData && DCar())
    ghostUpgradeData =
        engine::MakeShared<KovraEngine::CarUpgradeData>(KovraEngine::CarUpgradeData::ForPerformanceIndex(DCar(), carPI));
  return ghostUpgradeData;
}

std::string DGhost::CreateClipboardTabbedData() const {
  const auto asRow = [](const auto&... cells) { return (StringCollider::SuperString::Format(cells, "\t") + ...); };
  return asRow(id, level, gridPosition, carPI, lapTime, userName, userID, avatarID, carID, carData, crashCount);
}
