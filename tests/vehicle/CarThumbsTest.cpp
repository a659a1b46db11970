#include <filesystem>
#include <thread>
#include "engine/interface/Graphics.h"
#include "engine/storage/Files.h"
#include "game/data/sheets/cars/car.h"
#include "game/vehicle/assembly/CarThumbs.h"
#include "tests/World.h"

using namespace engine;
using KovraEngine::Vehicles::VehicleDescriptor;

static VehicleDescriptor Painted(size_t paint) {
  VehicleDescriptor look("Car=civic");
  return look.SetPart(DPart::GetPartsForCar(Data_Cars::car().civic(), DPart::ePartType::Paint).at(paint));
}

TEST(CarThumbs, AreLoadedInTheBackground) {
  const Ref<RawImage> image = SceneObject::Create("picture")->Add<RawImage>();
  const VehicleDescriptor first = Painted(0), last = Painted(1);
  CarThumbs::Show(image, first.CarData(), &first);
  CarThumbs::Show(image, last.CarData(), &last);  // shows another car before the first picture is ready
  EXPECT_FALSE(image->IsEnabled());
  ASSERT_TRUE(world::Await([&] { return image->IsEnabled(); }));
  EXPECT_EQ(image->GetTexture(), CarThumbs::GetSpecialCarThumb(last.CarData(), &last));
  image->SetTexture(nullptr);
  CarThumbs::Show(image, last.CarData(), &last);
  EXPECT_TRUE(image->IsEnabled() && image->GetTexture());  // the picture is in memory
}

TEST(CarThumbs, MostHiddenOnesAreUnloaded) {
  const Ref<RawImage> image = SceneObject::Create("picture")->Add<RawImage>();
  const VehicleDescriptor shown = Painted(0);
  image->SetTexture(CarThumbs::GetSpecialCarThumb(shown.CarData(), &shown));
  for (size_t i = 1; i <= 60; ++i) {
    const VehicleDescriptor look = Painted(i);
    ASSERT_TRUE(CarThumbs::GetSpecialCarThumb(look.CarData(), &look));
    world::Frames();
  }
  EXPECT_LE(CarThumbs::LoadedCount(), 10);
  EXPECT_TRUE(image->GetTexture());
}

TEST(CarThumbs, FlaggedOnesAreUnloadedUnlessTheyAreShown) {
  const Ref<RawImage> image = SceneObject::Create("picture")->Add<RawImage>();
  const Row<DCar> shown = Data_Cars::car().civic(), gone = Data_Cars::car().gtx();
  image->SetTexture(CarThumbs::GetPlayerCarThumb(shown));
  CarThumbs::GetPlayerCarThumb(gone);
  const int before = CarThumbs::LoadedCount();
  for (Row<DCar> car : {shown, gone}) CarThumbs::FlagCarThumbToUnload(car);
  CarThumbs::UnloadFlaggedThumbs();
  EXPECT_EQ(CarThumbs::LoadedCount(), before - 1);
  EXPECT_TRUE(image->GetTexture());
}

TEST(CarThumbs, EmptyPicturesAreNotStored) {  // nothing is drawn in tests, and an empty picture must not be stored
  const Ref<RawImage> image = SceneObject::Create("picture")->Add<RawImage>();
  CarThumbs::ShowLarge(image, Painted(2));
  ASSERT_TRUE(world::Await([&] { return image->IsEnabled(); }));
  std::this_thread::sleep_for(std::chrono::milliseconds(300));
  for (auto& file : std::filesystem::recursive_directory_iterator(Files::DataFolder()))
    EXPECT_NE(file.path().extension(), ".png") << file.path();
}
