#pragma once
#include <string>
#include "game/vehicle/assembly/VehicleDescriptor.h"

namespace engine {
class Texture;
}

// A look that the player has saved for a car. Its thumbnail is a file on the device.
class FavouritePreset {
 public:
  using VehicleDescriptor = KovraEngine::Vehicles::VehicleDescriptor;

  explicit FavouritePreset(const VehicleDescriptor& customiseData);
  ~FavouritePreset();
  FavouritePreset(const FavouritePreset&) = delete;
  FavouritePreset& operator=(const FavouritePreset&) = delete;

  const VehicleDescriptor& CustomiseData() const { return customiseData; }
  engine::Ref<engine::Texture> GetThumbnail();  // loaded from its file or rendered; null if both fail
  void UnloadThumbnail();
  void DeleteThumbnail();  // deletes its file, too

  static void SaveThumbnail(const VehicleDescriptor& descriptor, engine::Ref<engine::Texture> texture);
  static std::string CachedFavouritesThumbsPath();  // the folder
  static std::string FavouriteThumbsFilePath(const VehicleDescriptor& descriptor);
  static std::string CarThumbFilename(const std::string& visuals);  // "suv_-123.png": car and hash of its look

 private:
  bool LoadThumbnail();
  VehicleDescriptor customiseData;
  engine::Owned<engine::Texture> thumb;
};
