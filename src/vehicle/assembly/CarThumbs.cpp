#include "vehicle/assembly/CarThumbs.h"
#include <map>
#include "boot/Assets.h"
#include "engine/core/Log.h"
#include "engine/storage/FileAsync.h"
#include "profile/UserData.h"
#include "profile/UserGarageData.h"
#include "ui/garage/FavouritePreset.h"
#include "vehicle/assembly/VehicleThumbnails.h"

using engine::Files, engine::Owned, engine::Static, engine::Texture;
using KovraEngine::Vehicles::VehicleDescriptor, KovraEngine::Vehicles::VehicleThumbnails;

// By look, as a text.
static Static<std::map<std::string, Owned<Texture>>> thumbs;

static std::string Folder() { return Files::DataFolder() + "/CarsThumbs/"; }

static Owned<Texture> Find(const std::string& look) {
  const std::string path = Folder() + FavouritePreset::CarThumbFilename(look, true);
  if (!VehicleThumbnails::DeleteIfBroken(path)) try {
    if (auto kept = Texture::Decode(Files::ReadAllBytes(path))) return kept->wrap = engine::TextureWrap::Clamp, std::move(kept);
  } catch (const std::runtime_error& e) { engine::LogError(std::string("CACHE: Loading car thumb failed: ") + e.what()); }
  auto taken = VehicleThumbnails::CaptureFavouriteThumb(VehicleDescriptor(look));
  if (!taken) return nullptr;
  std::vector<uint8_t> file = VehicleThumbnails::Encode(*taken);
  if (int64_t(file.size()) > VehicleThumbnails::LargestBrokenFile) engine::FileAsync::WriteAllBytes(path, std::move(file));
  return taken;
}

CarThumbs::Thumb CarThumbs::GetSpecialCarThumb(Row<DCar> car, const VehicleDescriptor* carVisuals) {
  if (!car || !car->inGame || car->rarity == eRarity::None) return Assets::avatarMissingTexture();
  const std::string look = carVisuals && !carVisuals->IsEmpty() ? carVisuals->Serialize() : car->GetDefaultDescriptor()->Serialize();
  auto [at, isNew] = thumbs.try_emplace(look);
  if (isNew) at->second = Find(look);
  return at->second ? at->second.get() : Assets::avatarMissingTexture();
}

CarThumbs::Thumb CarThumbs::GetPlayerCarThumb(Row<DCar> car) {
  const auto own = car ? Storage::User().GarageData().GetTypeOfCarFromGarage(car, true) : nullptr;
  return GetSpecialCarThumb(car, own ? &own->CarCustomiseData() : nullptr);
}

void CarThumbs::DeleteAllCachedThumbs() { Files::Delete(Folder()); }
