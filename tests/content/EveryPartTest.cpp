// Draws each car with every part that fits it. Reports parts that look alike on the car, and faces that flicker because they lie in
// the same plane. A car takes some seconds, so the tests run only on request:
//   build/test-content --gtest_also_run_disabled_tests --gtest_filter='*EveryPart*'
// '*EveryPart.SeeCars*' only draws the cars themselves, in seconds. GTEST_TOTAL_SHARDS and GTEST_SHARD_INDEX distribute the work.
// VEXA_ROAD_ALBUM: a folder for pictures of each car from all sides, and of all its parts.
#include "core/Timers.h"
#include "engine/render/Camera.h"
#include "engine/render/Display.h"
#include "engine/render/Light.h"
#include "engine/storage/Files.h"
#include "game/data/sheets/cars/car.h"
#include "game/race/effects/ColorGradeManager.h"
#include "game/vehicle/assembly/ThumbnailGenerator.h"
#include "game/vehicle/assembly/VehicleBuilder.h"
#include "game/vehicle/assembly/VehicleThumbnails.h"
#include "game/vehicle/assembly/VehicleVisuals.h"
#include "tests/World.h"

using namespace engine;
using KovraEngine::Vehicles::Vehicle, KovraEngine::Vehicles::VehicleBuilder, KovraEngine::Vehicles::VehicleThumbnails;
using Type = DPart::ePartType;

namespace {

constexpr int width = 480, height = 300;  // pixels of a picture
constexpr float near = .1f;               // m
const Color behind = Color::Hex(0x30363E);

// Takes pictures of a car in sunlight, against a plain background.
class Studio {
 public:
  Studio() {
    camera->SetEnabled(false);
    camera->clear = Camera::Clear::Color;
    camera->background = behind;
    sun->intensity = .6f;
  }
  Owned<Texture> Picture(SceneObject& car, float side, float up, float nearPlane = near) {
    ColorGradeManager::Instance()->ApplyScheme(COLORGRADE_ENVIRONMENT::cgScheme_garage);
    Ref<Thumbnail> framing = car.Get<Thumbnail>();
    if (!framing) framing = car.Add<Thumbnail>();
    framing->angleY = side;
    framing->angleX = up;
    framing->pixelWidth = width;
    framing->pixelHeight = height;
    framing->pixelPadding = 8;
    sun->object->Transform()->SetEulerAngles({50, side + 180 - 40, 0});
    framing->SetCamera(*camera);
    camera->fieldOfView = 25;  // closer than a thumbnail
    camera->nearPlane = nearPlane;
    const Ref<RenderTexture> target = RenderTexture::Borrow(width, height, 8);
    camera->target = target;
    camera->Render();
    camera->target = nullptr;
    Owned<Texture> picture = target->Read();
    RenderTexture::GiveBack(target);
    return picture;
  }

 private:
  const Ref<Camera> camera = SceneObject::Create("camera")->Add<Camera>();
  const Ref<Light> sun = SceneObject::Create("sun")->Add<Light>();
};

int ChannelDifference(uint32_t a, uint32_t b) {
  int largest = 0;
  for (int shift : {0, 8, 16}) largest = std::max(largest, std::abs(int(a >> shift & 255) - int(b >> shift & 255)));
  return largest;
}
int CountDifferentPixels(const Texture& a, const Texture& b, int by = 12) {
  int count = 0;
  for (size_t i = 0; i < a.pixels.size(); ++i) count += ChannelDifference(a.pixels[i], b.pixels[i]) > by;
  return count;
}
int CountCarPixels(const Texture& picture) {
  return int(
      std::ranges::count_if(picture.pixels, [&](uint32_t pixel) { return ChannelDifference(pixel, picture.pixels[0]) > 6; }));
}

// A sheet of pictures, each with its name below.
struct Board {
  const int columns;
  std::vector<std::pair<std::string, Owned<Texture>>> pictures;

  void Keep(const std::string& name) const {
    const char* const album = getenv("VEXA_ROAD_ALBUM");
    if (!album || pictures.empty()) return;
    constexpr int line = 22, step = height + line;  // pixels
    const int rows = (int(pictures.size()) + columns - 1) / columns;
    const Owned<Texture> whole = Texture::Create(width * columns, step * rows);
    std::ranges::fill(whole->pixels, behind.Packed() | 0xFF000000);
    for (size_t i = 0; i < pictures.size(); ++i) {
      const int left = int(i) % columns * width, low = (rows - 1 - int(i) / columns) * step;
      const Owned<Texture> label = ThumbnailGenerator::RenderLabel(width, line, pictures[i].first);
      for (int x = 0; x < width; ++x) {
        for (int y = 0; y < height; ++y) whole->At(left + x, low + line + y) = pictures[i].second->At(x, y) | 0xFF000000;
        for (int y = 0; y < line; ++y)
          if (label->At(x, y) >> 24 > 100) whole->At(left + x, low + y) = 0xFFFFFFFF;
      }
    }
    Files::WriteAllBytes(std::string(album) + "/" + name + ".png", whole->EncodePng({.withAlpha = false}));
  }
};

struct View {
  const char* name;
  float side, up;  // degrees
};
constexpr View views[] = {
    {"front", 0, 8}, {"side", 90, 4}, {"rear", 180, 8}, {"above", 90, 75}, {"front corner", 35, 14}, {"rear corner", 145, 18}};

View Towards(Type type) {
  switch (type) {
    case Type::Front: return {"", 30, 8};
    case Type::Side: return {"", 70, 8};
    case Type::Hood: return {"", 25, 30};
    case Type::Rear: return {"", 155, 8};
    case Type::Wing: return {"", 145, 20};
    default: return {"", 65, 8};
  }
}

struct DISABLED_EveryPart : testing::TestWithParam<int> {};

}  // namespace

// Where two faces lie in the same plane, another near plane of the camera makes the other one visible.
static void ReportFlicker(Studio& studio, SceneObject& car, const View& view, const Texture& picture, const std::string& name) {
  constexpr int reportThreshold = 15;  // pixels
  const int pixels = CountDifferentPixels(picture, *studio.Picture(car, view.side, view.up, near * 1.13f), 20);
  if (pixels > reportThreshold) std::cout << "flickers\t" << pixels << '\t' << name << ' ' << view.name << std::endl;
}

static void SeeParts(Studio& studio, Vehicle& vehicle, Row<DCar> car, Type type) {
  constexpr float reportThreshold = .01f;  // share of the car's pixels
  Board board{4, {}};
  const View view = Towards(type);
  const Row<DPart> own = vehicle.Visuals()->GetPart(type);
  for (const Row<DPart> part : DPart::GetPartsForCar(car, type)) {
    if (part->id.find('#') != std::string::npos) continue;  // the same part in another paint
    vehicle.Visuals()->SetPart(type, part);
    vehicle.Visuals()->ApplyVisuals();
    world::Frames();
    Owned<Texture> picture = studio.Picture(*vehicle.object, view.side, view.up);
    ReportFlicker(studio, *vehicle.object, view, *picture, part->id);
    for (const auto& [id, other] : board.pictures)
      if (const float share = float(CountDifferentPixels(*picture, *other)) / float(CountCarPixels(*picture));
          share < reportThreshold)
        std::cout << "alike\t" << 100 * share << " %\t" << part->id << '\t' << id << '\t' << car->id << std::endl;
    board.pictures.emplace_back(part->id, std::move(picture));
  }
  vehicle.Visuals()->SetPart(type, own);
  vehicle.Visuals()->ApplyVisuals();
  board.Keep(car->id + "-" + std::string(EnumNames<Type>::Of(type)));
}

// Builds a car in the studio, and calls a function with it.
static void InStudio(int index, void (*see)(Studio& studio, Vehicle& vehicle, Row<DCar> car)) {
  if (index >= DCar::AllCars().Length()) return;
  const Row<DCar> car = DCar::AllCars()[index];
  Display::Open(Display::Kind::OffScreen);
  {
    Timers::Instance();
    Studio studio;
    const Ref<Vehicle> vehicle = VehicleBuilder::Build(*car->GetDefaultDescriptor());
    world::Frames(3);
    see(studio, *vehicle, car);
  }
  Reset();
  Display::Close();
}

TEST_P(DISABLED_EveryPart, SeeCars) {
  InStudio(GetParam(), [](Studio& studio, Vehicle& vehicle, Row<DCar> car) {
    Board board{3, {}};
    for (const View& view : views) {
      Owned<Texture> picture = studio.Picture(*vehicle.object, view.side, view.up);
      ReportFlicker(studio, *vehicle.object, view, *picture, car->id);
      board.pictures.emplace_back(car->id + ", " + view.name, std::move(picture));
    }
    board.Keep(car->id);
  });
}

TEST_P(DISABLED_EveryPart, SeeParts) {
  InStudio(GetParam(), [](Studio& studio, Vehicle& vehicle, Row<DCar> car) {
    for (const Type type : {Type::Front, Type::Side, Type::Hood, Type::Rear, Type::Wing}) SeeParts(studio, vehicle, car, type);
  });
}

INSTANTIATE_TEST_SUITE_P(OfTheSheets, DISABLED_EveryPart, testing::Range(0, 100));

// ---- all cars side by side

// Returns how much two outlines overlap, from 0 to 1, when both stand on the ground and are centred.
static float Likeness(const std::vector<bool>& a, const std::vector<bool>& b) {
  int both = 0, any = 0;
  for (size_t i = 0; i < a.size(); ++i) {
    if (a[i] && b[i]) ++both;
    if (a[i] || b[i]) ++any;
  }
  return float(both) / float(std::max(any, 1));
}

// Draws the cars as lists show them, and their outlines. Reports pairs that are easily confused.
TEST(DISABLED_EveryCar, HasADistinctOutline) {
  constexpr float reportThreshold = .93f;
  constexpr View beside{"", 90, 0};
  struct Seen {
    std::string id;
    std::vector<bool> corner, side;
  };
  std::vector<Seen> all;
  Board lists{10, {}}, outlines{10, {}};
  Display::Open(Display::Kind::OffScreen);
  {
    Timers::Instance();
    Studio studio;
    for (const Row<DCar> car : DCar::AllCars()) {
      if (!car->IsPlayable) continue;
      const Ref<Vehicle> vehicle = VehicleBuilder::Build(*car->GetDefaultDescriptor(), VehicleThumbnails::BuildOptions());
      world::Frames(2);
      const Owned<Texture> list = VehicleThumbnails::CaptureFavouriteThumb(vehicle, width);
      Owned<Texture> shown = Texture::Create(width, height), black = Texture::Create(width, height);
      const Owned<Texture> side = studio.Picture(*vehicle->object, beside.side, beside.up);
      Seen seen{car->id, {}, {}};
      for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x) {
          const uint32_t pixel = list->At(x, y + (width - height) / 2);
          const bool isCar = pixel >> 24 > 250;
          shown->At(x, y) = isCar ? pixel : behind.Packed();
          black->At(x, y) = isCar ? 0 : 0xFFE0E0E0;
          seen.corner.push_back(isCar);
          seen.side.push_back(ChannelDifference(side->At(x, y), side->At(0, 0)) > 6);
        }
      for (const Seen& other : all)
        if (const float share = std::min(Likeness(seen.side, other.side), Likeness(seen.corner, other.corner));
            share > reportThreshold)
          std::cout << "alike\t" << 100 * share << " %\t" << seen.id << '\t' << other.id << std::endl;
      all.push_back(std::move(seen));
      lists.pictures.emplace_back(car->id, std::move(shown));
      outlines.pictures.emplace_back(car->id, std::move(black));
      vehicle->object->Destroy();
      world::Frames();
    }
    lists.Keep("lists");
    outlines.Keep("outlines");
  }
  Reset();
  Display::Close();
}
