// Draws each car with every part that fits it, except for rims, paints and decals. Reports parts that look alike on the car, and
// faces that flicker because they lie in the same plane; the tests only print these, and don't fail. A car takes some seconds, so
// they run only on request:
//   build/test-content --gtest_also_run_disabled_tests --gtest_filter='*EveryPart*'
// '*EveryPart.SeeCars*' only draws the cars themselves, in seconds. GTEST_TOTAL_SHARDS and GTEST_SHARD_INDEX distribute the work.
// VEXA_ROAD_ALBUM: a folder for pictures of each car from all sides, and of all its parts.
#include "core/Timers.h"
#include "engine/render/Display.h"
#include "game/data/sheets/cars/car.h"
#include "game/vehicle/assembly/VehicleBuilder.h"
#include "game/vehicle/assembly/VehicleVisuals.h"
#include "tests/World.h"
#include "tests/content/CarStudio.h"

using namespace engine;
using KovraEngine::Vehicles::Vehicle, KovraEngine::Vehicles::VehicleBuilder;
using studio::Studio, studio::View;
using Type = DPart::ePartType;

namespace {

// Name of each view, and the camera's direction as seen from the car: degrees to the side and up
constexpr View views[] = {
    {"front", 0, 8}, {"side", 90, 4}, {"rear", 180, 8}, {"above", 90, 75}, {"front corner", 35, 14}, {"rear corner", 145, 18}};

View ViewOf(Type type) {
  switch (type) {
    case Type::Front: return {"front", 30, 8};
    case Type::Side: return {"side", 70, 8};
    case Type::Hood: return {"hood", 25, 30};
    case Type::Rear: return {"rear", 155, 8};
    case Type::Wing: return {"wing", 145, 20};
    default: return {"all", 65, 8};
  }
}

// Returns the number of pixels whose ChannelDifference exceeds the threshold.
int CountDifferentPixels(const Texture& a, const Texture& b, int threshold) {
  int count = 0;
  for (size_t i = 0; i < a.pixels.size(); ++i) count += studio::ChannelDifference(a.pixels[i], b.pixels[i]) > threshold;
  return count;
}

// Reports faces that flicker because they lie in the same plane. To find them, takes the picture again with another near plane of
// the camera: depths are then rounded differently, which makes another face visible.
void ReportFlicker(Studio& studio, SceneObject& car, const View& view, const Texture& picture, const std::string& name) {
  constexpr int reportThreshold = 15;  // pixels
  const Owned<Texture> again = studio.Picture(car, view, Studio::usualNearPlane * 1.13f);
  const int pixels = CountDifferentPixels(picture, *again, /*threshold=*/20);
  if (pixels > reportThreshold) std::cout << "flickers\t" << pixels << '\t' << name << ' ' << view.name << std::endl;
}

void ReportSimilarParts(const Texture& picture, const std::string& part, const studio::Sheet& others, const std::string& car) {
  constexpr float reportThreshold = .01f;  // fraction of the car's pixels
  const auto carPixels = std::ranges::count_if(picture.pixels, [&](uint32_t pixel) { return studio::IsCar(picture, pixel); });
  for (const auto& [id, other] : others.Pictures()) {
    const float difference = float(CountDifferentPixels(picture, *other, /*threshold=*/12)) / float(carPixels);
    if (difference < reportThreshold)
      std::cout << "alike\t" << 100 * difference << " %\t" << part << '\t' << id << '\t' << car << std::endl;
  }
}

void CheckParts(Studio& studio, Vehicle& vehicle, Row<DCar> car, Type type) {
  studio::Sheet sheet(4);
  const View view = ViewOf(type);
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
    Display::Open(Display::Kind::OffScreen);
    // All drawn objects have to be destroyed before the display closes, hence the block.
    {
      Timers::Instance();  // the cars' effects use the durations of frames
      Studio studio;
      const Ref<Vehicle> vehicle = VehicleBuilder::Build(*car->GetDefaultDescriptor());
      world::Frames(3);
      check(studio, *vehicle, car);
    }
    Reset();
    Display::Close();
  }
};

}  // namespace

TEST_P(DISABLED_EveryPart, SeeCars) {
  WithCar([](Studio& studio, Vehicle& vehicle, Row<DCar> car) {
    studio::Sheet sheet(3);
    for (const View& view : views) {
      Owned<Texture> picture = studio.Picture(*vehicle.object, view);
      ReportFlicker(studio, *vehicle.object, view, *picture, car->id);
      sheet.Add(car->id + ", " + view.name, std::move(picture));
    }
    sheet.Save(car->id);
  });
}

TEST_P(DISABLED_EveryPart, SeeParts) {
  WithCar([](Studio& studio, Vehicle& vehicle, Row<DCar> car) {
    for (const Type type : {Type::Front, Type::Side, Type::Hood, Type::Rear, Type::Wing}) CheckParts(studio, vehicle, car, type);
  });
}

INSTANTIATE_TEST_SUITE_P(OfTheSheets, DISABLED_EveryPart, testing::Range(0, maxCars));
