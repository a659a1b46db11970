#pragma once
#include "game/vehicle/assembly/VehicleDescriptor.h"

namespace engine {
class RawImage;
class Texture;
}  // namespace engine

// Pictures of cars by what they look like: taken once, then kept in files on the device. Memory holds those on the screen and a
// few more. For what isn't a car of the game, the one that says so.
struct CarThumbs {
  using Thumb = engine::Ref<engine::Texture>;
  using Look = KovraEngine::Vehicles::VehicleDescriptor;

  // Puts the picture into an image: now if it is at hand, else once it has been read or taken beside the game; until then the
  // image is off. What was still to come into that image is forgotten.
  // none or empty: the default look
  static void Show(engine::Ref<engine::RawImage> image, Row<DCar> car, const Look* carVisuals = nullptr);
  static void ShowPlayerCar(engine::Ref<engine::RawImage> image, Row<DCar> car);
  static void ShowLarge(engine::Ref<engine::RawImage> image, const Look& carVisuals);  // in twice the pixels each way

  // which somebody will soon show
  static void PreparePlayerCar(Row<DCar> car);
  static void PrepareLarge(const Look& carVisuals);

  // At once, even if the car must be built for it. It stays while an image shows it.
  static Thumb GetPlayerCarThumb(Row<DCar> car);                           // as the player's own one looks; else the default one
  static Thumb GetSpecialCarThumb(Row<DCar> car, const Look* carVisuals);  // none or empty: the default one

  static void Add(const Look& carVisuals, engine::Owned<engine::Texture> taken);  // a picture that someone else has taken
  static int InMemory();
  static void LetGoOfOldOnes();                     // when there are many that no image shows
  static void FlagCarThumbToUnload(Row<DCar> car);  // they are the first to go, unless somebody asks for them again
  static void UnloadFlaggedThumbs();
  static void DeleteAllCachedThumbs();
  static void DeleteOutdatedThumbs();  // files in which cars look as an older game drew them
};
