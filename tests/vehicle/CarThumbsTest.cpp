#include <chrono>
#include <filesystem>
#include <thread>
#include "engine/interface/Graphics.h"
#include "engine/storage/Files.h"
#include "game/data/sheets/cars/car.h"
#include "game/vehicle/assembly/CarThumbs.h"
#include "tests/World.h"

using namespace engine;
using KovraEngine::Vehicles::VehicleDescriptor;

static VehicleDescriptor CivicWithPaint(size_t paintIndex) {
  VehicleDescriptor look("Car=civic");
  return look.SetPart(DPart::GetPartsForCar(Data_Cars::car().civic(), DPart::ePartType::Paint).at(paintIndex));
}

TEST(CarThumbs, AreLoadedInTheBackground) {
  const Ref<RawImage> image = SceneObject::Create("picture")->Add<RawImage>();
  const VehicleDescriptor first = CivicWithPaint(0), last = CivicWithPaint(1);
  CarThumbs::Show(image, first.CarData(), &first);
  CarThumbs::Show(image, last.CarData(), &last);  // shows another car before the first picture is ready
  EXPECT_FALSE(image->IsEnabled());
  ASSERT_TRUE(world::Await([&] { return image->IsEnabled(); }));
  EXPECT_EQ(image->GetTexture(), CarThumbs::GetSpecialCarThumb(last.CarData(), &last));

  image->SetTexture(nullptr);
  CarThumbs::Show(image, last.CarData(), &last);
  EXPECT_TRUE(image->IsEnabled()) << "the loaded picture should appear at once";
  EXPECT_TRUE(image->GetTexture());
}

TEST(CarThumbs, MostHiddenOnesAreUnloaded) {
  const Ref<RawImage> image = SceneObject::Create("picture")->Add<RawImage>();
  const VehicleDescriptor shown = CivicWithPaint(0);
  image->SetTexture(CarThumbs::GetSpecialCarThumb(shown.CarData(), &shown));
  constexpr size_t hiddenPictures = 60;
  constexpr int maxLoaded = 10;
  for (size_t i = 1; i <= hiddenPictures; ++i) {
    const VehicleDescriptor hidden = CivicWithPaint(i);
    ASSERT_TRUE(CarThumbs::GetSpecialCarThumb(hidden.CarData(), &hidden));
    world::Frames();
  }
  EXPECT_LE(CarThumbs::LoadedCount(), maxLoaded);
  EXPECT_TRUE(image->GetTexture());
}

TEST(CarThumbs, AreUnloadedOnRequestUnlessTheyAreShown) {
  const Ref<RawImage> image = SceneObject::Create("picture")->Add<RawImage>();
  const Row<DCar> shown = Data_Cars::car().civic(), hidden = Data_Cars::car().gtx();
  image->SetTexture(CarThumbs::GetPlayerCarThumb(shown));
  CarThumbs::GetPlayerCarThumb(hidden);
  const int countBefore = CarThumbs::LoadedCount();
  for (Row<DCar> car : {shown, hidden}) CarThumbs::FlagCarThumbToUnload(car);
  CarThumbs::UnloadFlaggedThumbs();
  EXPECT_EQ(CarThumbs::LoadedCount(), countBefore - 1);
  EXPECT_TRUE(image->GetTexture());
}

// Tests draw nothing, so the picture is empty.
TEST(CarThumbs, EmptyPicturesAreNotStored) {
  const Ref<RawImage> image = SceneObject::Create("picture")->Add<RawImage>();
  CarThumbs::ShowLarge(image, CivicWithPaint(2));
  ASSERT_TRUE(world::Await([&] { return image->IsEnabled(); }));
  std::this_thread::sleep_for(std::chrono::milliseconds(300));  // a file would be written in the background
  for (auto& file : std::filesystem::recursive_directory_iterator(Files::DataFolder()))
    EXPECT_NE(file.path().extension(), ".png") << file.path();
}
