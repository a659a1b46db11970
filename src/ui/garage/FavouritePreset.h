#pragma once
#include "vehicle/assembly/VehicleDescriptor.h"

namespace engine { class Texture; }

// A look of a car that the player has stored, with its picture in a file on the device.
class FavouritePreset {
 public:
  using VehicleDescriptor = KovraEngine::Vehicles::VehicleDescriptor;
  using Texture = engine::Ref<engine::Texture>;

  explicit FavouritePreset(const VehicleDescriptor& customiseData) : customiseData(customiseData) {}
  FavouritePreset(const VehicleDescriptor& customiseData, Texture thumbnail) : customiseData(customiseData) { SaveThumbnail(thumbnail); }
  ~FavouritePreset() { UnloadThumbnail(); }
  FavouritePreset(const FavouritePreset&) = delete;
  FavouritePreset& operator=(const FavouritePreset&) = delete;

  const VehicleDescriptor& CustomiseData() const { return customiseData; }
  Texture GetThumbnail();                              // read, or taken anew, when it is first asked for
  void SaveThumbnail(Texture texture);
  void UnloadThumbnail();
  void DeleteThumbnail();                              // the file too

  static std::string CachedFavouritesThumbsPath();     // the folder
  static std::string FavouriteThumbsFilePath(const VehicleDescriptor& descriptor);
  static std::string CarThumbFilename(const std::string& visuals, bool withExtension); // "suv_-123"; "" of ""

 private:
  void LoadThumbnail();
  VehicleDescriptor customiseData;
  Texture thumb;
};
