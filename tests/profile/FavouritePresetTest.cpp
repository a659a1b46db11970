/*
 * Saves a picture for a look, reads it back through a FavouritePreset made from that look, and
 * checks that deleting the thumbnail removes its file. It also checks that the file name starts
 * with the model of the car.
 */
#include "engine/core/Random.h"
#include "engine/render/Texture.h"
#include "engine/storage/Files.h"
#include "game/profile/FavouritePreset.h"
#include "game/profile/UserCarData.h"
#include "tests/World.h"

TEST(FavouritePreset, HasItsThumbnailInAFile) {
  constexpr int size = 256;  // pixels
  const engine::Owned<engine::Texture> picture = engine::Texture::Create(size, size);
  engine::RandomGenerator noise(1);  // the file of a plain picture would be so small that it counts as broken
  for (uint32_t& pixel : picture->pixels) pixel = noise.Next();
  const UserCarData car("g1", "civic");
  const UserCarData::Descriptor look = car.CarCustomiseData();
  FavouritePreset::SaveThumbnail(look, picture.get());

  // Only the look connects this object with the saved file, so it has to be the one given to
  // SaveThumbnail.
  FavouritePreset favourite(look);
  EXPECT_EQ(favourite.GetThumbnail()->Width(), size);
  favourite.DeleteThumbnail();
  EXPECT_FALSE(engine::Files::Exists(FavouritePreset::FavouriteThumbsFilePath(look)));
}

TEST(FavouritePreset, ItsFileIsNamedAfterTheCar) {
  EXPECT_TRUE(FavouritePreset::CarThumbFilename("Car=suv;Paint=red").starts_with("suv_"));
}
