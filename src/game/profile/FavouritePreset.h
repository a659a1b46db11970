#pragma once
#include <string>
#include "game/vehicle/assembly/VehicleDescriptor.h"

namespace engine {
class Texture;
}

// A look ("customise data") that the player has saved for a car. Its thumbnail is a file on the device.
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

  // Static, since the thumbnail of a new favourite is saved before the server has accepted the favourite.
  static void SaveThumbnail(const VehicleDescriptor& descriptor, engine::Ref<engine::Texture> texture);
  static std::string CachedFavouritesThumbsPath();  // folder of all these thumbnails
  static std::string FavouriteThumbsFilePath(const VehicleDescriptor& descriptor);
  // Returns the file name for a serialised look, such as "suv_-123.png": the car, and a hash of the look. CarThumbs uses the same
  // names for the pictures of all cars.
  static std::string CarThumbFilename(const std::string& visuals);

 private:
  bool LoadThumbnail();
  VehicleDescriptor customiseData;
  engine::Owned<engine::Texture> thumb;
};
