#pragma once
#include "game/vehicle/assembly/VehicleDescriptor.h"

namespace engine {
class RawImage;
class Texture;
}  // namespace engine

// Thumbnails of cars, by look. Each thumbnail is rendered once and stored in a file on the device. Memory holds the visible
// thumbnails and a few more. Cars that aren't in the game get a placeholder.
struct CarThumbs {
  using Thumb = engine::Ref<engine::Texture>;
  using Descriptor = KovraEngine::Vehicles::VehicleDescriptor;

  // Displays a thumbnail in an image. If it isn't in memory, it is read or rendered in the background, and the image stays disabled
  // until then. A new call for the same image replaces earlier ones. Without carVisuals, the car has its default look.
  static void Show(engine::Ref<engine::RawImage> image, Row<DCar> car, const Descriptor* carVisuals = nullptr);
  // Shows the player's own car of this type with its look, or the default look if the player has no such car.
  static void ShowPlayerCar(engine::Ref<engine::RawImage> image, Row<DCar> car);
  static void ShowLarge(engine::Ref<engine::RawImage> image, const Descriptor& carVisuals);  // with double resolution

  // Read or render thumbnails that will be shown soon, in the background.
  static void PreparePlayerCar(Row<DCar> car);
  static void PrepareLarge(const Descriptor& carVisuals);

  // These block until the thumbnail is read or rendered, which can interrupt the picture for some frames. Prefer Show and
  // ShowPlayerCar. The texture stays in memory while an image shows it.
  static Thumb GetPlayerCarThumb(Row<DCar> car);
  // Returns the thumbnail of a car with any look; null or an empty look stand for the default one.
  static Thumb GetSpecialCarThumb(Row<DCar> car, const Descriptor* carVisuals);

  // Stores a thumbnail that the caller has rendered, in the normal size: see UserCarData::SaveCurrentThumb.
  static void Add(const Descriptor& carVisuals, engine::Owned<engine::Texture> thumb);
  // Call it before a race. Removes the least recently used thumbnails if there are too many, but keeps visible ones.
  static void UnloadOldThumbs();
  // A screen flags the thumbnails that it no longer needs, and unloads them once it is closed. A new request removes the flag.
  // Visible thumbnails stay in memory.
  static void FlagCarThumbToUnload(Row<DCar> car);
  static void UnloadFlaggedThumbs();
  static void DeleteAllCachedThumbs();  // deletes the files
  static void DeleteOutdatedThumbs();   // deletes files from game versions that drew cars differently

  // ---- not called by the game yet
  static int LoadedCount();
};
