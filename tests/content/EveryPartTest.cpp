// Draws each car with every part that fits it, except for rims, paints and decals. Reports parts that look alike on the car, and
// faces that flicker because they lie in the same plane; the tests only print these, and don't fail. A car takes some seconds, so
// they run only on request:
//   build/test-content --gtest_also_run_disabled_tests --gtest_filter='*EveryPart*'
// '*EveryPart.SeeCars*' only draws the cars themselves, in seconds. GTEST_TOTAL_SHARDS and GTEST_SHARD_INDEX distribute the work.
// VEXA_ROAD_ALBUM: a folder for pictures of each car from all sides, and of all its parts.
#include "core/Timers.h"
#include "game/data/sheets/cars/car.h"
#include "game/vehicle/assembly/VehicleBuilder.h"
#include "game/vehicle/assembly/VehicleVisuals.h"
#include "tests/World.h"
#include "tests/content/CarStudio.h"
#include "tests/content/OffscreenDisplay.h"

using namespace engine;
using KovraEngine::Vehicles::Vehicle, KovraEngine::Vehicles::VehicleBuilder;
using studio::Studio, studio::View;
using Type = DPart::ePartType;

namespace {

// ---- the views

constexpr View carViews[] = {
    {.name = "front", .side = 0, .up = 8},
    {.name = "side", .side = 90, .up = 4},
    {.name = "rear", .side = 180, .up = 8},
    {.name = "above", .side = 90, .up = 75},
    {.name = "front corner", .side = 35, .up = 14},
    {.name = "rear corner", .side = 145, .up = 18},
};

struct PartView {
  Type type;
  View view;
};
constexpr PartView partViews[] = {
    {Type::Front, {.name = "front", .side = 30, .up = 8}},
    {Type::Side, {.name = "side", .side = 70, .up = 8}},
    {Type::Hood, {.name = "hood", .side = 25, .up = 30}},
    {Type::Rear, {.name = "rear", .side = 155, .up = 8}},
    {Type::Wing, {.name = "wing", .side = 145, .up = 20}},
};

// ---- comparisons of pictures

// Returns the number of pixels whose ChannelDifference exceeds the threshold.
int CountDifferentPixels(const Texture& a, const Texture& b, int threshold) {
  int count = 0;
  for (size_t i = 0; i < a.pixels.size(); ++i) count += studio::ChannelDifference(a.pixels[i], b.pixels[i]) > threshold;
  return count;
}

// Reports faces that flicker because they lie in the same plane. To find them, takes the picture again with another near plane of
// the camera: depths are then rounded differently, which makes another face visible.
void ReportFlicker(Studio& studio, SceneObject& car, const View& view, const Texture& picture, const std::string& name) {
  constexpr int reportThreshold = 15;      // pixels
  constexpr float otherNearPlane = .113f;  // m
  const Owned<Texture> again = studio.Picture(car, view, otherNearPlane);
  const int pixels = CountDifferentPixels(picture, *again, /*threshold=*/20);
  if (pixels > reportThreshold) std::cout << "flickers\t" << pixels << '\t' << name << ' ' << view.name << std::endl;
}

// part, car: their ids
void ReportSimilarParts(const Texture& picture, const std::string& part, const studio::Sheet& others, const std::string& car) {
  constexpr float reportThreshold = .01f;  // fraction of the car's pixels
  const auto carPixels = std::ranges::count_if(picture.pixels, [&](uint32_t pixel) { return studio::IsCar(picture, pixel); });
  for (const auto& [id, other] : others.Pictures()) {
    const float difference = float(CountDifferentPixels(picture, *other, /*threshold=*/12)) / float(carPixels);
    if (difference < reportThreshold)
      std::cout << "alike\t" << 100 * difference << " %\t" << part << '\t' << id << '\t' << car << std::endl;
  }
}

// ---- the cars

void CheckParts(Studio& studio, Vehicle& vehicle, Row<DCar> car, const PartView& partView) {
  const auto& [type, view] = partView;
  studio::Sheet sheet(/*columns=*/4);
  const Row<DPart> originalPart = vehicle.Visuals()->GetPart(type);
  for (const Row<DPart> part : DPart::GetPartsForCar(car, type)) {
    if (part->id.find('#') != std::string::npos) continue;  // the same part in another paint
    vehicle.Visuals()->SetPart(type, part);
    vehicle.Visuals()->ApplyVisuals();
    world::Frames();
    Owned<Texture> picture = studio.Picture(*vehicle.object, view);
    ReportFlicker(studio, *vehicle.object, view, *picture, part->id);
    ReportSimilarParts(*picture, part->id, sheet, car->id);
    sheet.Add(part->id, std::move(picture));
  }
  vehicle.Visuals()->SetPart(type, originalPart);
  vehicle.Visuals()->ApplyVisuals();
  sheet.Save(car->id + "-" + std::string(EnumNames<Type>::Of(type)));
}

constexpr int maxCars = 100;  // the number of cars isn't known yet when the tests are listed

// Tests all parts of one car. The parameter is the index of the car.
struct DISABLED_EveryPart : testing::TestWithParam<int> {
  // Builds the car in the studio, and calls a function with it.
  static void WithCar(void (*check)(Studio& studio, Vehicle& vehicle, Row<DCar> car)) {
    ASSERT_LE(DCar::AllCars().Length(), maxCars) << "the last cars aren't tested";
    if (GetParam() >= DCar::AllCars().Length()) return;
    const Row<DCar> car = DCar::AllCars()[GetParam()];

    const OffscreenDisplay display;
    Timers::Instance();  // the cars' effects use the durations of frames
    Studio studio;
    const Ref<Vehicle> vehicle = VehicleBuilder::Build(*car->GetDefaultDescriptor());
    world::Frames(3);  // initialises the car's components
    check(studio, *vehicle, car);
  }
};

}  // namespace

TEST_P(DISABLED_EveryPart, SeeCars) {
  WithCar([](Studio& studio, Vehicle& vehicle, Row<DCar> car) {
    studio::Sheet sheet(/*columns=*/3);
    for (const View& view : carViews) {
      Owned<Texture> picture = studio.Picture(*vehicle.object, view);
      ReportFlicker(studio, *vehicle.object, view, *picture, car->id);
      sheet.Add(car->id + ", " + view.name, std::move(picture));
    }
    sheet.Save(car->id);
  });
}

TEST_P(DISABLED_EveryPart, SeeParts) {
  WithCar([](Studio& studio, Vehicle& vehicle, Row<DCar> car) {
    for (const PartView& partView : partViews) CheckParts(studio, vehicle, car, partView);
  });
}

INSTANTIATE_TEST_SUITE_P(OfTheSheets, DISABLED_EveryPart, testing::Range(0, maxCars));
