// A gallery covers the road with a roof on a closed wall, on the left, and a row of pillars, which make light and shade alternate.
// Lengths are in m: x and d to the right of the road's middle, y and h up, z along the road.
#include "content/tracks/props/ShapeProps.h"

namespace content {
namespace {

// Rails and the frames of both ends stand out from walls and pillars by some centimetres.
constexpr struct {
  float inner = 9.9f;        // distance from the road's middle to the inner faces
  float outer = 10.9f;       // distance from the road's middle to the outer faces
  float pillar = 10.4f;      // distance from the road's middle to the middle of the pillars
  float pillarSpacing = 10;  // along the road
  float bottom = 6.3f;       // height of the roof's underside
  float top = 7.5f;          // height of the roof's top
} gallery{};
constexpr float leftLamp = -6, rightLamp = 5;  // d of the rows of lamps

struct GalleryColors {
  uint32_t wall, band, lamp;
};

}  // namespace

static GalleryColors ColorsOfGallery(Area area) {
  switch (area) {
    case Area::River: return {.wall = 0xC8B697, .band = 0x2F7F86, .lamp = 0xFFDDA8};
    case Area::Docks: return {.wall = 0x9EA2A4, .band = 0xE2B22C, .lamp = 0xE4EEF8};
    case Area::Downtown: return {.wall = 0x8C8A9A, .band = 0xC2416E, .lamp = 0xDCE4FF};
    case Area::Freeway: return {.wall = 0xB3A68F, .band = 0xD8602C, .lamp = 0xFFC27A};
    case Area::Industry: return {.wall = 0x94958A, .band = 0xD9702A, .lamp = 0xEEF2D6};
    case Area::RaisedFreeway: return {.wall = 0xA89C98, .band = 0x4C6C9C, .lamp = 0xFFD9A0};
    case Area::Mountain:
    case Area::Ice: return {.wall = 0x8C98A8, .band = 0xC8402C, .lamp = 0xFFC27A};
    default: return {.wall = 0xB3A68F, .band = 0xE0B030, .lamp = 0xFFC27A};
  }
}

static Brush GalleryWall(Area area) { return {ColorsOfGallery(area).wall, Surface::Concrete}; }

void ShapeProps::AddGallery() {
  AddGalleryShell();
  AddGalleryPillars();
  AddGalleryRails();
  AddGalleryFunnel();
  AddGalleryEnds();
  AddGalleryLamps();
  AddGalleryRoofCollider();
  AddGalleryShadow();
  const float middle = (course.coverFrom + course.coverTo) / 2;
  const Vector3 size(24, 8, course.coverTo - course.coverFrom);  // slightly larger than the gallery
  piece.tunnels.push_back({.center = course.At(middle, 0, 3), .size = size});
}

void ShapeProps::AddGalleryShell() {
  const bool isSnowy = course.area == Area::Mountain || course.area == Area::Ice;
  const Brush wall = GalleryWall(course.area), band{ColorsOfGallery(course.area).band};
  const Brush roof = isSnowy ? Brush{0xE4EDF4, Surface::Snow} : Brush{0x9C917C, Surface::Concrete};
  const float inner = gallery.inner, outer = gallery.outer;
  const float bottom = gallery.bottom, top = gallery.top;
  const auto strip = [this](Vector2 left, Vector2 right, const Brush& brush) {
    AddStrip(left, right, brush, course.coverFrom, course.coverTo);
  };

  // The closed side: the wall with a coloured band, and its back
  constexpr float bandTop = 2.2f, bandBottom = 1.3f, buried = -.5f;
  const float aboveCeiling = top - .8f;  // the wall ends above the ceiling, so that no gap is visible
  strip({-inner, aboveCeiling}, {-inner, bandTop}, wall);
  strip({-inner, bandTop}, {-inner, bandBottom}, band);
  strip({-inner, bandBottom}, {-inner, buried}, wall);
  strip({-outer, buried}, {-outer, top}, wall);

  // The ceiling, from right to left. It has vertices below the lamps, so that their light shows.
  const float borders[] = {inner, rightLamp, (rightLamp + leftLamp) / 2, leftLamp, -inner};
  for (size_t i = 0; i + 1 < std::size(borders); ++i) strip({borders[i], bottom}, {borders[i + 1], bottom}, wall);

  // The roof, and its edge on the open side: outer face, drip edge, and underside
  strip({-outer, top}, {outer, top}, roof);
  strip({outer, top}, {outer, bottom}, wall);
  strip({inner, bottom}, {inner, bottom - .01f}, wall);
  strip({outer, bottom}, {inner, bottom}, wall);
}

// Adds the pillars on the right, each with a beam that leads to the wall and down its face.
void ShapeProps::AddGalleryPillars() {
  const Brush wall = GalleryWall(course.area), beam{Shade(wall.color, .8f)};
  for (float z = course.coverFrom; z <= course.coverTo; z += gallery.pillarSpacing) {
    SetOriginAtRoadLevel(z, 0);
    props.Box({gallery.pillar, -.5f, 0}, {.9f, gallery.bottom + .6f, 1.2f}, wall);
    AddSolidBox({gallery.pillar, 0, 0}, {.9f, gallery.bottom, 1.2f});
    props.Box({0, gallery.bottom - .4f, 0}, {2 * gallery.inner, .5f, .8f}, beam);
    props.Box({-gallery.inner, -.5f, 0}, {.3f, gallery.bottom + .2f, .8f}, beam);
  }
}

// Adds rails on the right, which lead cars past the pillars, and the colliders of the wall on the left.
void ShapeProps::AddGalleryRails() {
  constexpr float length = gallery.pillarSpacing + .3f;  // overlaps the next rail
  for (float z = course.coverFrom + gallery.pillarSpacing / 2; z < course.coverTo; z += gallery.pillarSpacing) {
    AddRail({.position = course.At(z, 9.85f),
        .yaw = course.Heading(z),
        .side = 1,
        .length = length,
        .height = gallery.bottom,
        .brush = GalleryWall(course.area)});
    props.SetOrigin(course.At(z, -gallery.inner), course.Heading(z));
    AddSolidBox({-.15f, 0, 0}, {.3f, gallery.bottom, length});
  }
}

// Adds rails that lead cars from a wide verge into the gallery.
void ShapeProps::AddGalleryFunnel() {
  // Place of each rail's middle, so that the rail ends at the gallery's inner side
  constexpr float beforeGallery = 11, distance = 14.8f;
  constexpr float angle = .45f;     // radians, between the rail and the road
  constexpr float tolerance = .2f;  // m; walls that are hardly further apart than the gallery need no funnel
  const float z = course.coverFrom - beforeGallery;
  for (float side : {-1.f, 1.f}) {
    if (course.style.WallDistance(side) <= gallery.inner - tolerance) continue;
    AddRail({.position = course.At(z, side * distance),
        .yaw = course.Heading(z) - side * angle,
        .side = side,
        .length = 24,
        .height = gallery.bottom,
        .brush = GalleryWall(course.area)});
  }
}

// Adds a striped beam over the road at both ends, and the end of the wall.
void ShapeProps::AddGalleryEnds() {
  const Brush wall = GalleryWall(course.area), stripes{0xE0B030, Surface::Hazard};
  for (float z : {course.coverFrom, course.coverTo}) {
    SetOriginAtRoadLevel(z, 0);
    props.Box({0, gallery.bottom - .1f, 0}, {23, 1.9f, 1}, stripes, wall);
    props.Box({-10.8f, -.5f, 0}, {1.6f, gallery.bottom + .4f, 1}, wall);
  }
}

void ShapeProps::AddGalleryLamps() {
  const uint32_t color = ColorsOfGallery(course.area).lamp;
  const Vector3 light = LinearLight(color) * 1.7f;
  constexpr float fromEntrance = 15;  // to the first lamps
  for (float z = course.coverFrom + fromEntrance; z < course.coverTo; z += Course::lampSpacing) {
    SetOriginAtRoadLevel(z, 0);
    for (float d : {rightLamp, leftLamp}) {
      props.Box({d, gallery.bottom - .2f, 0}, {.5f, .18f, 3}, {color, Surface::Glow});
      piece.lamps.push_back({.position = course.At(z, d, gallery.bottom - .6f), .color = light, .range = 17});
    }
  }
}

void ShapeProps::AddGalleryRoofCollider() {
  constexpr float halfWidth = 12;  // slightly wider than the roof
  const RoadLine right = LineAt(halfWidth, gallery.bottom), left = LineAt(-halfWidth, gallery.bottom);
  AddBand(*piece.roof, course, right, left, invisible, course.coverFrom, course.coverTo);
}

// Makes the back of the wall and the roof block the sun.
void ShapeProps::AddGalleryShadow() {
  Mesh& caster = *piece.shadowCaster->shadow;
  const RoadLine foot = LineAt(-gallery.outer, 0), topLeft = LineAt(-gallery.outer, gallery.top);
  const RoadLine topRight = LineAt(gallery.outer, gallery.top);
  AddBand(caster, course, foot, topLeft, invisible, course.coverFrom, course.coverTo);
  AddBand(caster, course, topLeft, topRight, invisible, course.coverFrom, course.coverTo);
}

}  // namespace content
