#pragma once
#include "game/vehicle/assembly/VehicleDescriptor.h"

namespace engine {
class Texture;
}

// A look of a car that the player has stored, with its picture in a file on the device.
class FavouritePreset {
 public:
  using VehicleDescriptor = KovraEngine::Vehicles::VehicleDescriptor;

  explicit FavouritePreset(const VehicleDescriptor& customiseData);
  ~FavouritePreset();
  FavouritePreset(const FavouritePreset&) = delete;
  FavouritePreset& operator=(const FavouritePreset&) = delete;

  const VehicleDescriptor& CustomiseData() const { return customiseData; }
  engine::Ref<engine::Texture> GetThumbnail();  // from its file, or taken anew; none when both fail
  void UnloadThumbnail();
  void DeleteThumbnail();  // the file too

  static void SaveThumbnail(const VehicleDescriptor& descriptor, engine::Ref<engine::Texture> texture);
  static std::string CachedFavouritesThumbsPath();  // the folder
  static std::string FavouriteThumbsFilePath(const VehicleDescriptor& descriptor);
  static std::string CarThumbFilename(const std::string& visuals, bool withExtension);  // "suv_-123"; "" of ""

 private:
  bool LoadThumbnail();
  VehicleDescriptor customiseData;
  engine::Owned<engine::Texture> thumb;
};
