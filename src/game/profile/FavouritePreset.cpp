/*
 * Finds a favourite's picture in three steps: the texture in memory, then the file, then a new
 * rendering that is saved and read back. The file path depends only on the serialised look, so a
 * picture stored by the static SaveThumbnail is found later by any preset with that look. File
 * errors are logged and not thrown to the caller.
 */
#include "game/profile/FavouritePreset.h"
#include "core/QuonLog.h"
#include "core/TextHash.h"
#include "engine/storage/Files.h"
#include "game/vehicle/assembly/VehicleThumbnails.h"

using engine::Files, KovraEngine::Vehicles::VehicleThumbnails;

FavouritePreset::FavouritePreset(const VehicleDescriptor& customiseData) : customiseData(customiseData) {}
FavouritePreset::~FavouritePreset() = default;

engine::Ref<engine::Texture> FavouritePreset::GetThumbnail() {
  if (!thumb && !LoadThumbnail()) {
    // If the capture fails, SaveThumbnail only logs it. Failures aren't remembered, so the next
    // call renders again.
    SaveThumbnail(customiseData, VehicleThumbnails::CaptureFavouriteThumb(customiseData).get());
    LoadThumbnail();  // uses the saved picture, so that it looks the same after a restart
  }
  return thumb.get();
}

bool FavouritePreset::LoadThumbnail() {
  const std::string path = FavouriteThumbsFilePath(customiseData);
  if (!VehicleThumbnails::ValidateFile(path)) return false;
  try {
    thumb = engine::Texture::Decode(Files::ReadAllBytes(path));
  } catch (const std::runtime_error& e) {
    // The assignment didn't take place, so thumb is unchanged and the return value below reports
    // the failure.
    QuonLog::LogError(std::string("FavouritePreset:: Loading favourite thumbnail failed: ") + e.what());
  }
  return bool(thumb);
}

void FavouritePreset::SaveThumbnail(const VehicleDescriptor& descriptor, engine::Ref<engine::Texture> texture) {
  const std::string failed = "FavouritePreset::SaveThumbnail:: Saving favourite thumbnail failed";
  if (!texture) return QuonLog::LogError(failed + " (thumbnail == null)");
  try {
    Files::WriteAllBytes(FavouriteThumbsFilePath(descriptor), VehicleThumbnails::Encode(*texture));
  } catch (const std::runtime_error& e) {
    QuonLog::LogError(failed + ": " + e.what());
  }
}

// The file stays, so the next GetThumbnail reads it instead of rendering.
void FavouritePreset::UnloadThumbnail() { thumb = nullptr; }
void FavouritePreset::DeleteThumbnail() {
  UnloadThumbnail();
  Files::Delete(FavouriteThumbsFilePath(customiseData));
}

std::string FavouritePreset::CachedFavouritesThumbsPath() { return Files::DataFolder() + "/CarsThumbs/Favourites/"; }
std::string FavouritePreset::FavouriteThumbsFilePath(const VehicleDescriptor& descriptor) {
  return CachedFavouritesThumbsPath() + CarThumbFilename(descriptor.Serialize());
}
std::string FavouritePreset::CarThumbFilename(const std::string& visuals) {
  if (visuals.empty()) return "";
  // visuals: "Car=suv;Paint=…"
  const size_t end = std::min(visuals.find(';'), visuals.size());
  // With "Car=suv;Paint=red", end is 7, equals is 3 and start is 4, which gives "suv". An '=' that
  // is missing or comes after the first ';' doesn't count: "suv;Paint=red" has end 3 and equals 9,
  // so start is 0 and the result is "suv" again.
  const size_t equals = visuals.find('=');
  const size_t start = equals < end ? equals + 1 : 0;
  return visuals.substr(start, end - start) + "_" + std::to_string(int32_t(TextHash(visuals))) + ".png";
}
