// Draws all cars as the garage's car list shows them, and their outlines. Reports pairs that are easily confused on the console,
// but never fails. Runs only on request:
//   build/test-content --gtest_also_run_disabled_tests --gtest_filter='*EveryCar*'
// VEXA_ROAD_ALBUM: a folder for a sheet with all cars, and one with their outlines.
#include "core/Timers.h"
#include "engine/render/Display.h"
#include "game/data/sheets/cars/car.h"
#include "game/vehicle/assembly/VehicleBuilder.h"
#include "game/vehicle/assembly/VehicleThumbnails.h"
#include "tests/World.h"
#include "tests/content/CarStudio.h"

using namespace engine;
using KovraEngine::Vehicles::Vehicle, KovraEngine::Vehicles::VehicleBuilder, KovraEngine::Vehicles::VehicleThumbnails;

namespace {

using Outline = std::vector<bool>;  // for each pixel of a picture, whether the car covers it

struct CarOutlines {
  std::string id;
  Outline inList;  // outline of the car seen from its front corner, as lists show it
  Outline fromSide;
};

// Returns how much two outlines overlap, from 0 to 1.
float Overlap(const Outline& a, const Outline& b) {
  int inBoth = 0, inAny = 0;
  for (size_t i = 0; i < a.size(); ++i) {
    if (a[i] && b[i]) ++inBoth;
    if (a[i] || b[i]) ++inAny;
  }
  return float(inBoth) / float(std::max(inAny, 1));
}

void ReportSimilarCars(const CarOutlines& car, const std::vector<CarOutlines>& others) {
  constexpr float reportThreshold = .93f;
  for (const CarOutlines& other : others) {
    const float similarity = std::min(Overlap(car.fromSide, other.fromSide), Overlap(car.inList, other.inList));
    if (similarity > reportThreshold)
      std::cout << "alike\t" << 100 * similarity << " %\t" << car.id << '\t' << other.id << std::endl;
  }
}

// The sheets for the album.
struct Sheets {
  studio::Sheet cars{10}, outlines{10};
};

// Adds the car to the sheets, and returns its outlines.
CarOutlines DrawCar(studio::Studio& studio, const Ref<Vehicle>& vehicle, const std::string& id, Sheets& sheets) {
  using studio::width, studio::height;
  constexpr uint32_t opaque = 250;              // pixels with a greater alpha belong to the car
  constexpr uint32_t paper = 0xFFE0E0E0;        // colour behind the car's outline
  constexpr int margin = (width - height) / 2;  // above and below the car, as thumbnails are squares
  const Owned<Texture> thumbnail = VehicleThumbnails::CaptureFavouriteThumb(vehicle, width);
  const Owned<Texture> side = studio.Picture(*vehicle->object, {.name = "side", .side = 90, .up = 0});
  Owned<Texture> car = Texture::Create(width, height), outline = Texture::Create(width, height);
  CarOutlines outlines{.id = id};
  for (int y = 0; y < height; ++y)
    for (int x = 0; x < width; ++x) {
      const uint32_t pixel = thumbnail->At(x, y + margin);
      const bool isOpaque = pixel >> 24 > opaque;
      car->At(x, y) = isOpaque ? pixel : studio::background.Packed();
      outline->At(x, y) = isOpaque ? 0 : paper;
      outlines.inList.push_back(isOpaque);
      outlines.fromSide.push_back(studio::IsCar(*side, side->At(x, y)));
    }
  sheets.cars.Add(id, std::move(car));
  sheets.outlines.Add(id, std::move(outline));
  return outlines;
}

}  // namespace

TEST(DISABLED_EveryCar, ReportSimilarOutlines) {
  Display::Open(Display::Kind::OffScreen);
  // All drawn objects have to be destroyed before the display closes, hence the block.
  {
    Timers::Instance();  // the cars' effects use the durations of frames
    studio::Studio studio;
    Sheets sheets;
    std::vector<CarOutlines> drawn;
    for (const Row<DCar> row : DCar::AllCars()) {
      if (!row->IsPlayable) continue;
      const Ref<Vehicle> vehicle = VehicleBuilder::Build(*row->GetDefaultDescriptor(), VehicleThumbnails::BuildOptions());
      world::Frames(2);
      CarOutlines outlines = DrawCar(studio, vehicle, row->id, sheets);
      ReportSimilarCars(outlines, drawn);
      drawn.push_back(std::move(outlines));
      vehicle->object->Destroy();
      world::Frames();
    }
    sheets.cars.Save("lists");
    sheets.outlines.Save("outlines");
  }
  Reset();
  Display::Close();
}
