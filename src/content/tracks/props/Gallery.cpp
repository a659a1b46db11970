#include "content/tracks/props/ShapeProps.h"

namespace content {
namespace {

// Measures of all galleries: distances from the road's middle, and heights, in m
constexpr float inner = 9.9f, outer = 10.9f, pillar = 10.4f;
constexpr float bottom = 6.3f, top = 7.5f;
constexpr float lampPositions[]{5, -6};
constexpr float pillarSpacing = 10, lampSpacing = 20;

struct GalleryColors {
  uint32_t wall, band, lamp;
};
}  // namespace

static GalleryColors ColorsOfGallery(Area area) {
  switch (area) {
    case Area::River: return {0xC8B697, 0x2F7F86, 0xFFDDA8};
    case Area::Docks: return {0x9EA2A4, 0xE2B22C, 0xE4EEF8};
    case Area::Downtown: return {0x8C8A9A, 0xC2416E, 0xDCE4FF};
    case Area::Freeway: return {0xB3A68F, 0xD8602C, 0xFFC27A};
    case Area::Industry: return {0x94958A, 0xD9702A, 0xEEF2D6};
    case Area::RaisedFreeway: return {0xA89C98, 0x4C6C9C, 0xFFD9A0};
    case Area::Mountain:
    case Area::Ice: return {0x8C98A8, 0xC8402C, 0xFFC27A};
    default: return {0xB3A68F, 0xE0B030, 0xFFC27A};
  }
}

static Brush GalleryWall(Area area) { return {ColorsOfGallery(area).wall, Surface::Concrete}; }

// A roof on a closed wall and a row of pillars, which makes light and shade alternate.
void ShapeProps::AddGallery() {
  AddGalleryShell();
  AddGalleryPillars();
  AddGalleryEnds();
  AddGalleryLamps();
  AddRoofCollider(bottom, course.coverFrom, course.coverTo);
  AddShadowCaster({{-outer, 0}, {-outer, top}, {outer, top}}, course.coverFrom, course.coverTo);
  const float middle = (course.coverFrom + course.coverTo) / 2;
  piece.tunnels.push_back({course.At(middle, 0, 3), {24, 8, course.coverTo - course.coverFrom}, 0});
}

void ShapeProps::AddGalleryShell() {
  const bool isSnowy = course.area == Area::Mountain || course.area == Area::Ice;
  const Brush wall = GalleryWall(course.area), band{ColorsOfGallery(course.area).band};
  const Brush roof = isSnowy ? Brush{0xE4EDF4, Surface::Snow} : Brush{0x9C917C, Surface::Concrete};
  const auto strip = [this](Vector2 left, Vector2 right, const Brush& brush) {
    AddStrip(left, right, brush, course.coverFrom, course.coverTo);
  };
  strip({-inner, top - 0.8f}, {-inner, 2.2f}, wall);
  strip({-inner, 2.2f}, {-inner, 1.3f}, band);
  strip({-inner, 1.3f}, {-inner, -0.5f}, wall);
  strip({-outer, -0.5f}, {-outer, top}, wall);
  // The ceiling has vertices below the lamps, so that their light shows.
  const auto [rightLamp, leftLamp] = lampPositions;
  for (const auto& [right, left] : {std::pair(inner, rightLamp), {rightLamp, -0.5f}, {-0.5f, leftLamp}, {leftLamp, -inner}})
    strip({right, bottom}, {left, bottom}, wall);
  strip({-outer, top}, {outer, top}, roof);
  strip({outer, top}, {outer, bottom}, wall);
  strip({inner, bottom}, {inner, bottom - 0.01f}, wall);
  strip({outer, bottom}, {inner, bottom}, wall);
}

void ShapeProps::AddGalleryPillars() {
  const Brush wall = GalleryWall(course.area), beam{Shade(wall.color, 0.8f)};
  for (float z = course.coverFrom; z <= course.coverTo; z += pillarSpacing) {
    SetOriginAtRoadLevel(z, 0);
    props.Box(Vector3(pillar, -0.5f, 0), Vector3(0.9f, bottom + 0.6f, 1.2f), wall);
    AddSolidBox(Vector3(pillar, 0, 0), Vector3(0.9f, bottom, 1.2f));
    props.Box(Vector3(0, bottom - 0.4f, 0), Vector3(2 * inner, 0.5f, 0.8f), beam);
    props.Box(Vector3(-inner, -0.5f, 0), Vector3(0.3f, bottom + 0.2f, 0.8f), beam);
  }
  // Rails lead cars past the pillars.
  constexpr float railLength = pillarSpacing + .3f;
  for (float z = course.coverFrom + pillarSpacing / 2; z < course.coverTo; z += pillarSpacing) {
    AddRail({.position = course.At(z, 9.85f),
        .yaw = course.Heading(z),
        .side = 1,
        .length = railLength,
        .height = bottom,
        .brush = wall});
    props.SetOrigin(course.At(z, -inner), course.Heading(z));
    AddSolidBox(Vector3(-0.15f, 0, 0), Vector3(0.3f, bottom, railLength));
  }
}

void ShapeProps::AddGalleryEnds() {
  const Brush wall = GalleryWall(course.area);
  // Leads in cars that drive beside the road, where there is room.
  const float funnelZ = course.coverFrom - 11;
  for (float side : {-1.f, 1.f})
    if (course.style.WallDistance(side) > inner - 0.2f)
      AddRail({.position = course.At(funnelZ, side * 14.8f),
          .yaw = course.Heading(funnelZ) - side * 0.45f,
          .side = side,
          .length = 24,
          .height = bottom,
          .brush = wall});
  for (float z : {course.coverFrom, course.coverTo}) {
    SetOriginAtRoadLevel(z, 0);
    props.Box(Vector3(0, bottom - 0.1f, 0), Vector3(23, 1.9f, 1), {0xE0B030, Surface::Hazard}, wall);
    props.Box(Vector3(-10.8f, -0.5f, 0), Vector3(1.6f, bottom + 0.4f, 1), wall);
  }
}

void ShapeProps::AddGalleryLamps() {
  constexpr float range = 17, brightness = 1.7f;  // range: m
  const uint32_t color = ColorsOfGallery(course.area).lamp;
  for (float z = course.coverFrom + 15; z < course.coverTo; z += lampSpacing) {
    SetOriginAtRoadLevel(z, 0);
    for (float d : lampPositions) {
      props.Box(Vector3(d, bottom - 0.2f, 0), Vector3(0.5f, 0.18f, 3), {color, Surface::Glow});
      piece.lamps.push_back({course.At(z, d, bottom - 0.6f), LinearLight(color) * brightness, range});
    }
  }
}

void ShapeProps::AddRoofCollider(float height, float from, float to) {
  auto line = [&](float d) { return Course::Line([=, this](float z) { return course.At(z, course.Widened(z, d), height); }); };
  course.AddBand(*piece.roof, line(12), line(-12), {0}, from, to);
}

void ShapeProps::AddShadowCaster(const std::vector<Vector2>& section, float from, float to) {
  auto line = [&](Vector2 p) { return Course::Line([=, this](float z) { return course.At(z, course.Widened(z, p.x), p.y); }); };
  for (size_t i = 1; i < section.size(); ++i)
    course.AddBand(*piece.shadowCaster->shadow, line(section[i - 1]), line(section[i]), {0}, from, to);
}

}  // namespace content
