#pragma once
#include "game/vehicle/assembly/VehicleDescriptor.h"

namespace engine {
class RawImage;
class Texture;
}  // namespace engine

// Thumbnails of cars, by look. Each one is rendered once and stored in a file on the device. Memory holds the visible ones and a
// few more. Cars that aren't in the game get a placeholder.
struct CarThumbs {
  using Thumb = engine::Ref<engine::Texture>;
  using Descriptor = KovraEngine::Vehicles::VehicleDescriptor;

  // Displays a thumbnail in an image. If it isn't in memory, it is read or rendered in the background, and the image stays disabled
  // until then. A new call for the same image replaces earlier ones. Without carVisuals, the car has its default look.
  static void Show(engine::Ref<engine::RawImage> image, Row<DCar> car, const Descriptor* carVisuals = nullptr);
  // Shows the player's own car of this type with its look, or the default look if the player has no such car.
  static void ShowPlayerCar(engine::Ref<engine::RawImage> image, Row<DCar> car);
  static void ShowLarge(engine::Ref<engine::RawImage> image, const Descriptor& carVisuals);  // with double resolution

  // Prepare thumbnails that will be shown soon.
  static void PreparePlayerCar(Row<DCar> car);
  static void PrepareLarge(const Descriptor& carVisuals);

  // These block until the thumbnail is read or rendered, which can interrupt the picture for some frames. Prefer Show and
  // ShowPlayerCar. The texture stays in memory while an image shows it.
  static Thumb GetPlayerCarThumb(Row<DCar> car);
  static Thumb GetSpecialCarThumb(Row<DCar> car, const Descriptor* carVisuals);  // with this look; null or empty: the default one

  // Adds a picture of the normal size that was taken elsewhere.
  static void Add(const Descriptor& carVisuals, engine::Owned<engine::Texture> thumb);
  static void UnloadOldThumbs();  // before a race: removes the least recently used ones if there are too many; keeps visible ones
  // A screen flags the thumbnails that it no longer needs, and unloads them once it is closed. A new request removes the flag, and
  // visible ones stay.
  static void FlagCarThumbToUnload(Row<DCar> car);
  static void UnloadFlaggedThumbs();
  static void DeleteAllCachedThumbs();  // deletes the files
  static void DeleteOutdatedThumbs();   // deletes files from game versions that drew cars differently

  // ---- not called by the game yet
  static int LoadedCount();
};
