// Draws all cars as the garage's car list shows them, and their outlines. Reports pairs that are easily confused on the console,
// but never fails. Runs only on request:
//   build/test-content --gtest_also_run_disabled_tests --gtest_filter='*EveryCar*'
// VEXA_ROAD_ALBUM: a folder for a sheet with all cars, and one with their outlines.
#include "core/Timers.h"
#include "game/data/sheets/cars/car.h"
#include "game/vehicle/assembly/VehicleBuilder.h"
#include "game/vehicle/assembly/VehicleThumbnails.h"
#include "tests/World.h"
#include "tests/content/CarStudio.h"
#include "tests/content/OffscreenDisplay.h"

using namespace engine;
using KovraEngine::Vehicles::Vehicle, KovraEngine::Vehicles::VehicleBuilder, KovraEngine::Vehicles::VehicleThumbnails;
using studio::width, studio::height;

namespace {

// ---- pictures

// Returns the car's picture in the car list, which shows it from its front corner, without the margins above and below.
Owned<Texture> PictureInList(const Ref<Vehicle>& vehicle) {
  constexpr int margin = (width - height) / 2;  // thumbnails are squares
  const Owned<Texture> thumbnail = VehicleThumbnails::CaptureFavouriteThumb(vehicle, width);
  Owned<Texture> picture = Texture::Create(width, height);
  for (int y = 0; y < height; ++y)
    for (int x = 0; x < width; ++x) picture->At(x, y) = thumbnail->At(x, y + margin);
  return picture;
}

bool IsOpaque(uint32_t pixel) { return pixel >> 24 > 250; }  // true for the car, false for its shadow

// ---- outlines

using Outline = std::vector<bool>;  // for each pixel of a picture, whether the car covers it

struct CarOutlines {
  std::string id;
  Outline inList;
  Outline fromSide;
};

CarOutlines FindOutlines(const std::string& id, const Texture& inList, const Texture& fromSide) {
  CarOutlines outlines{.id = id};
  for (const uint32_t pixel : inList.pixels) outlines.inList.push_back(IsOpaque(pixel));
  for (const uint32_t pixel : fromSide.pixels) outlines.fromSide.push_back(studio::IsCar(fromSide, pixel));
  return outlines;
}

Owned<Texture> DrawOutline(const Outline& outline) {
  constexpr uint32_t black = 0xFF000000, lightGrey = 0xFFE0E0E0;
  Owned<Texture> picture = Texture::Create(width, height);
  std::ranges::transform(outline, picture->pixels.begin(), [](bool isCar) { return isCar ? black : lightGrey; });
  return picture;
}

// Returns how much two outlines overlap, from 0 to 1.
float Overlap(const Outline& a, const Outline& b) {
  int inBoth = 0, inAny = 0;
  for (size_t i = 0; i < a.size(); ++i) {
    if (a[i] && b[i]) ++inBoth;
    if (a[i] || b[i]) ++inAny;
  }
  return float(inBoth) / float(std::max(inAny, 1));
}

// Reports cars whose outlines are similar both in the list and from the side.
void ReportSimilarCars(const CarOutlines& car, const std::vector<CarOutlines>& others) {
  constexpr float reportThreshold = .93f;
  for (const CarOutlines& other : others) {
    const float similarity = std::min(Overlap(car.fromSide, other.fromSide), Overlap(car.inList, other.inList));
    if (similarity > reportThreshold)
      std::cout << "alike\t" << 100 * similarity << " %\t" << car.id << '\t' << other.id << std::endl;
  }
}

}  // namespace

TEST(DISABLED_EveryCar, ReportSimilarOutlines) {
  const OffscreenDisplay display;
  Timers::Instance();  // the cars' effects use the durations of frames
  studio::Studio studio;
  studio::Sheet cars(/*columns=*/10), outlines(/*columns=*/10);
  std::vector<CarOutlines> drawn;
  for (const Row<DCar> row : DCar::AllCars()) {
    if (!row->IsPlayable) continue;
    const Ref<Vehicle> vehicle = VehicleBuilder::Build(*row->GetDefaultDescriptor(), VehicleThumbnails::BuildOptions());
    world::Frames(2);  // initialises the car's components
    Owned<Texture> inList = PictureInList(vehicle);
    const Owned<Texture> fromSide = studio.Picture(*vehicle->object, {.name = "side", .side = 90, .up = 0});
    vehicle->object->Destroy();
    world::Frames();  // frees the car's memory

    CarOutlines car = FindOutlines(row->id, *inList, *fromSide);
    ReportSimilarCars(car, drawn);
    outlines.Add(row->id, DrawOutline(car.inList));
    drawn.push_back(std::move(car));
    std::ranges::replace_if(inList->pixels, std::not_fn(IsOpaque), studio::background.Packed());
    cars.Add(row->id, std::move(inList));
  }
  cars.Save("lists");
  outlines.Save("outlines");
}
