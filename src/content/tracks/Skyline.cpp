#include "content/tracks/Skyline.h"
#include <cmath>
#include "content/tracks/AreaStyle.h"
#include "content/tracks/Facets.h"

namespace content {

// Returns a point around the camera. angle: radians, clockwise from the direction of the road; y: height in m
static Vector3 PointAround(float angle, float distance, float y) {
  return {std::sin(angle) * distance, y, std::cos(angle) * distance};
}

static void AddPlain(MeshBuilder& builder, const Landscape& landscape) {
  constexpr int steps = 48;
  constexpr float step = fullTurn / steps;
  for (int i = 0; i < steps; ++i) {
    const float a = float(i) * step;
    const float b = a + step;
    builder.Quad(PointAround(a, nearestSkyline, landscape.height), PointAround(a, furthestSkyline, landscape.height),
        PointAround(b, furthestSkyline, landscape.height), PointAround(b, nearestSkyline, landscape.height), landscape.plain);
  }
}

// Adds towers in two clusters, one of them ahead, for a skyline with a peak.
static void AddTowers(MeshBuilder& builder, const Landscape& landscape, Dice& dice) {
  struct Cluster {
    float middle, width;  // angles, see PointAround

    // Returns how close towers are to the middle, from 0 to 1.
    float Closeness(float angle) const { return std::exp(-std::pow((angle - middle) / width, 2.f)); }
  };
  constexpr Cluster ahead{.middle = .22f, .width = .16f}, aside{.middle = -.55f, .width = .14f};
  constexpr float minSkyscraper = 150;  // m; higher towers get a narrower top
  constexpr int towers = 120;
  for (int i = 0; i < towers; ++i) {
    // A third of the towers stands anywhere, and a third in each cluster.
    float angle = 0;
    if (i % 3 == 0) {
      angle = dice.Between(-3.14f, 3.14f);
    } else {
      const float spread = dice.Between(-.24f, .24f), share = dice.Between(.2f, 1);
      angle = (i % 3 == 1 ? ahead : aside).middle + spread * share;
    }
    const float clustering = ahead.Closeness(angle) + .5f * aside.Closeness(angle);  // the cluster ahead is twice as high
    const float height = landscape.skylineHeight * (.14f + .8f * clustering) * dice.Between(.6f, 1.1f);
    const float width = dice.Between(36, 74);
    builder.SetOrigin(PointAround(angle, dice.Between(1300, 1800), landscape.height), angle);
    const Brush face{Mix(landscape.skyline.color, 0xB0A8A8, dice.Between(0, .4f)), Surface::Plain};
    builder.Box(Vector3(0), {width, height, width}, face);
    if (height > minSkyscraper) builder.Box({0, height, 0}, {width * .55f, height * .14f, width * .55f}, face);
  }
}

static void AddPeaks(MeshBuilder& builder, const Landscape& landscape, Dice& dice) {
  constexpr int peaks = 26;
  for (int i = 0; i < peaks; ++i) {
    const float angle = fullTurn * (float(i) + dice.Between(-.4f, .4f)) / peaks;
    const float height = landscape.skylineHeight * dice.Between(.5f, 1.15f) * (i % 3 ? .7f : 1);  // every third peak is higher
    const float yaw = dice.Between(0, 6), distance = dice.Between(1500, 2300);
    builder.SetOrigin(PointAround(angle, distance, landscape.height - 20), yaw);
    builder.Peak(Vector3(0), {height * 2.5f, height, height * 2.5f}, dice.Next(), {landscape.skyline.color, Surface::Snow},
        {0xE4ECF4, Surface::Snow});
  }
}

namespace {
struct HillRange {
  float distance;  // m from the camera to the crest
  float height;    // factor on the landscape's usual height
  float noiseY;    // place in the noise; differs between ranges, so that their hills differ
};
}  // namespace

// Adds a range of hills all around. Its foot is nearer than its crest, and below the plain.
static void AddHills(MeshBuilder& builder, const Landscape& landscape, const HillRange& range) {
  constexpr int facets = 96;
  constexpr float hillCount = 22, bumpCount = 55;  // around the camera
  const auto pointAt = [&](int facet, float distance, float y) {
    return PointAround(fullTurn * float(facet) / float(facets), distance, landscape.height + y);
  };
  const auto foot = [&](int facet) { return pointAt(facet, range.distance * .8f, -5); };
  const auto crest = [&](int facet) {
    const float turn = float(facet % facets) / float(facets);  // 0 to 1
    const float hills = Noise(turn * hillCount, range.noiseY, /*seed=*/6), bumps = Noise(turn * bumpCount, 3, /*seed=*/1);
    const float shape = hills * .5f + bumps * .25f + .5f;
    return pointAt(facet, range.distance, landscape.skylineHeight * range.height * (.3f + .7f * shape));
  };
  for (int i = 0; i < facets; ++i) builder.Quad(foot(i), crest(i), crest(i + 1), foot(i + 1), landscape.skyline);
}

Owned<Mesh> MakeSkyline(Area area) {
  Owned<Mesh> mesh(new Mesh);
  const Landscape& landscape = StyleOf(area).landscape;
  MeshBuilder builder(*mesh);
  Dice dice(int(area) * 7 + 4);  // any number that differs between areas
  if (landscape.horizon != Horizon::None) AddPlain(builder, landscape);
  switch (landscape.horizon) {
    case Horizon::None: break;
    case Horizon::Towers: AddTowers(builder, landscape, dice); break;
    case Horizon::Peaks:
      AddPeaks(builder, landscape, dice);
      BreakFacets(*mesh);
      break;
    case Horizon::Hills:
      AddHills(builder, landscape, {.distance = 1700, .height = .75f, .noiseY = 0});
      AddHills(builder, landscape, {.distance = 2600, .height = 1.5f, .noiseY = 9});
      // From afar only the outline matters, so each face is lit like the whole slope.
      for (Vertex& vertex : mesh->vertices) vertex.normal = Normalized(vertex.normal + Vector3(0, 4, 0));
      break;
  }
  mesh->Changed();
  return mesh;
}

}  // namespace content
