#include "content/tracks/props/ShapeProps.h"

namespace content {
namespace {

// Measures of all galleries in m: distances from the road's middle, and heights of the roof's underside and top. Rails and the
// frames of both ends stand out from walls and pillars by some centimetres.
constexpr struct {
  float inner = 9.9f, outer = 10.9f, pillar = 10.4f;
  float bottom = 6.3f, top = 7.5f;
  float pillarSpacing = 10;
} gallery{};
constexpr float galleryLamps[]{5, -6};  // m to the right of the road's middle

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

// Adds a roof on a closed wall and a row of pillars, which makes light and shade alternate.
void ShapeProps::AddGallery() {
  AddGalleryShell();
  AddGalleryPillars();
  AddGalleryEnds();
  AddGalleryLamps();
  AddRoofCollider(gallery.bottom, course.coverFrom, course.coverTo);
  AddShadowCaster(
      {{-gallery.outer, 0}, {-gallery.outer, gallery.top}, {gallery.outer, gallery.top}}, course.coverFrom, course.coverTo);
  const float middle = (course.coverFrom + course.coverTo) / 2;
  constexpr float width = 24, height = 8;  // m; a little more than the gallery's
  const Vector3 size(width, height, course.coverTo - course.coverFrom);
  piece.tunnels.push_back({course.At(middle, 0, 3), size});
}

void ShapeProps::AddGalleryShell() {
  const bool isSnowy = course.area == Area::Mountain || course.area == Area::Ice;
  const Brush wall = GalleryWall(course.area), band{ColorsOfGallery(course.area).band};
  const Brush roof = isSnowy ? Brush{0xE4EDF4, Surface::Snow} : Brush{0x9C917C, Surface::Concrete};
  const auto strip = [this](Vector2 left, Vector2 right, const Brush& brush) {
    AddStrip(left, right, brush, course.coverFrom, course.coverTo);
  };
  const float inner = gallery.inner, outer = gallery.outer, bottom = gallery.bottom, top = gallery.top;
  // The closed side: the wall with a coloured band, and its back.
  strip({-inner, top - .8f}, {-inner, 2.2f}, wall);
  strip({-inner, 2.2f}, {-inner, 1.3f}, band);
  strip({-inner, 1.3f}, {-inner, -.5f}, wall);
  strip({-outer, -.5f}, {-outer, top}, wall);
  // The ceiling has vertices below the lamps, so that their light shows.
  const auto [rightLamp, leftLamp] = galleryLamps;
  const float between = (rightLamp + leftLamp) / 2;
  for (const auto& [right, left] : {std::pair(inner, rightLamp), {rightLamp, between}, {between, leftLamp}, {leftLamp, -inner}})
    strip({right, bottom}, {left, bottom}, wall);
  // The roof, and its edge on the open side: outer face, a sliver of an inner face, and the underside between them.
  strip({-outer, top}, {outer, top}, roof);
  strip({outer, top}, {outer, bottom}, wall);
  strip({inner, bottom}, {inner, bottom - .01f}, wall);
  strip({outer, bottom}, {inner, bottom}, wall);
}

void ShapeProps::AddGalleryPillars() {
  const Brush wall = GalleryWall(course.area), beam{Shade(wall.color, .8f)};
  for (float z = course.coverFrom; z <= course.coverTo; z += gallery.pillarSpacing) {
    SetOriginAtRoadLevel(z, 0);
    props.Box({gallery.pillar, -.5f, 0}, {.9f, gallery.bottom + .6f, 1.2f}, wall);
    AddSolidBox({gallery.pillar, 0, 0}, {.9f, gallery.bottom, 1.2f});
    props.Box({0, gallery.bottom - .4f, 0}, {2 * gallery.inner, .5f, .8f}, beam);
    props.Box({-gallery.inner, -.5f, 0}, {.3f, gallery.bottom + .2f, .8f}, beam);
  }
  // On the right, rails lead cars past the pillars. On the left, the wall gets its colliders.
  constexpr float railLength = gallery.pillarSpacing + .3f;
  for (float z = course.coverFrom + gallery.pillarSpacing / 2; z < course.coverTo; z += gallery.pillarSpacing) {
    AddRail({.position = course.At(z, 9.85f),
        .yaw = course.Heading(z),
        .side = 1,
        .length = railLength,
        .height = gallery.bottom,
        .brush = wall});
    props.SetOrigin(course.At(z, -gallery.inner), course.Heading(z));
    AddSolidBox({-.15f, 0, 0}, {.3f, gallery.bottom, railLength});
  }
}

void ShapeProps::AddGalleryEnds() {
  const Brush wall = GalleryWall(course.area);
  // Where cars can drive beside the road, rails lead them into the gallery.
  constexpr float funnelLength = 24, angle = .45f;  // m, radians
  // Place of each rail's middle, so that it ends at the gallery's inner side
  constexpr float funnelDistance = 14.8f;  // m from the road's middle
  const float funnelZ = course.coverFrom - 11;
  for (float side : {-1.f, 1.f})
    if (course.style.WallDistance(side) > gallery.inner - .2f)
      AddRail({.position = course.At(funnelZ, side * funnelDistance),
          .yaw = course.Heading(funnelZ) - side * angle,
          .side = side,
          .length = funnelLength,
          .height = gallery.bottom,
          .brush = wall});
  for (float z : {course.coverFrom, course.coverTo}) {
    SetOriginAtRoadLevel(z, 0);
    props.Box({0, gallery.bottom - .1f, 0}, {23, 1.9f, 1}, {0xE0B030, Surface::Hazard}, wall);
    props.Box({-10.8f, -.5f, 0}, {1.6f, gallery.bottom + .4f, 1}, wall);
  }
}

void ShapeProps::AddGalleryLamps() {
  constexpr float first = 15, spacing = Course::lampSpacing, range = 17;  // m
  constexpr float brightness = 1.7f;
  const uint32_t color = ColorsOfGallery(course.area).lamp;
  for (float z = course.coverFrom + first; z < course.coverTo; z += spacing) {
    SetOriginAtRoadLevel(z, 0);
    for (float d : galleryLamps) {
      props.Box({d, gallery.bottom - .2f, 0}, {.5f, .18f, 3}, {color, Surface::Glow});
      piece.lamps.push_back({course.At(z, d, gallery.bottom - .6f), LinearLight(color) * brightness, range});
    }
  }
}

void ShapeProps::AddRoofCollider(float height, float from, float to) {
  auto line = [&](float d) { return RoadLine([=, this](float z) { return course.At(z, course.Widened(z, d), height); }); };
  constexpr float halfWidth = 12;  // m; a little more than any roof has
  AddBand(*piece.roof, course, line(halfWidth), line(-halfWidth), invisible, from, to);
}

void ShapeProps::AddShadowCaster(const std::vector<Vector2>& section, float from, float to) {
  auto line = [&](Vector2 p) { return RoadLine([=, this](float z) { return course.At(z, course.Widened(z, p.x), p.y); }); };
  for (size_t i = 1; i < section.size(); ++i)
    AddBand(*piece.shadowCaster->shadow, course, line(section[i - 1]), line(section[i]), invisible, from, to);
}

}  // namespace content
