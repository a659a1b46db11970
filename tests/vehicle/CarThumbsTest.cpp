#include <filesystem>
#include "engine/interface/Graphics.h"
#include "engine/storage/FileAsync.h"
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
static void Show(Ref<RawImage> image, const VehicleDescriptor& look) { CarThumbs::Show(image, look.CarData(), &look); }

TEST(CarThumbs, AreLoadedInTheBackground) {
  const Ref<RawImage> image = SceneObject::Create("picture")->Add<RawImage>();
  const VehicleDescriptor first = CivicWithPaint(0), last = CivicWithPaint(1);
  Show(image, first);
  Show(image, last);  // requested before the first picture is ready
  EXPECT_FALSE(image->IsEnabled());
  ASSERT_TRUE(world::Await([&] { return image->IsEnabled(); }));
  EXPECT_EQ(image->GetTexture(), CarThumbs::GetSpecialCarThumb(last.CarData(), &last));

  image->SetTexture(nullptr);
  Show(image, last);
  EXPECT_TRUE(image->IsEnabled()) << "the loaded picture should appear at once";
  EXPECT_TRUE(image->GetTexture());
}

TEST(CarThumbs, MostPicturesThatNoImageShowsAreUnloaded) {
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
  // Files are written in the background, one after the other, so a file of the picture would exist when a later task is done.
  const auto laterTask = FileAsync::Run([] {});
  ASSERT_TRUE(world::Await([&] { return laterTask->IsDone(); }));
  for (auto& file : std::filesystem::recursive_directory_iterator(Files::DataFolder()))
    EXPECT_NE(file.path().extension(), ".png") << file.path();
}
