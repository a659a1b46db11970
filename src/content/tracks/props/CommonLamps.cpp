#include "content/tracks/props/CommonProps.h"
#include "content/tracks/props/Thinning.h"

namespace content {

void CommonProps::AddLampPost(float z, float side, float distance, const LampPost& post) {
  if (course.IsCovered(z)) return;
  SetOriginOnGround(z, side * distance);
  AddLampPostHere(side, post);
}

void CommonProps::AddLampPostHere(float side, const LampPost& post) {
  const Brush steel{0x4C525C};
  const size_t firstVertex = props.Target().vertices.size();
  props.Column(Vector3(0), .13f, .08f, post.height, 5, steel, Ends::Open);
  ThinNearCamera(props, firstVertex);

  // The arm over the road, and the lamp at its end
  const Brush glow = post.lightsRoad ? Brush{post.color, Surface::Glow} : Brush::GlowAtNight(post.color);
  props.Beam({0, post.height, 0}, {-side * 2.6f, post.height + .5f, 0}, .12f, steel);
  props.Box({-side * 2.8f, post.height + .32f, 0}, {1.3f, .14f, .42f}, glow, steel);
  if (!post.lightsRoad) return;
  const Vector3 position = props.ToMeshSpace(Vector3(-side * 3, post.height, 0));
  piece.lamps.push_back({.position = position, .color = LinearLight(post.color) * 2.6f, .range = 20});
}

void CommonProps::AddLightMast(float z, float d, float height) {
  const Brush steel{0x4C525C};
  SetOriginOnGround(z, d);
  props.Column(Vector3(0), .4f, .22f, height, 6, {0x8A9298}, Ends::Open);
  props.Box({0, height, 0}, {3.4f, .3f, 3.4f}, steel);
  for (const float x : {-1.2f, 0.f, 1.2f})  // floodlights
    props.Box({x, height - .7f, -1.7f}, {.8f, .7f, .3f}, Brush::GlowAtNight(0xE8F0F4), steel);
}

void CommonProps::AddBendLights(const BendLights& lights) {
  for (const Bend& bend : BendsOf(course)) {
    const auto line = [&](float up) {
      return RoadLine([=, this](float z) { return course.At(z, bend.outerSide * course.Widened(z, lights.d), lights.h + up); });
    };
    AddBandOnSide(
        *piece.scenery, course, bend.outerSide, line(0), line(lights.height), {lights.color, Surface::Glow}, bend.from, bend.to);
  }
}

void CommonProps::AddReflectors(float distance, float h) {
  const Brush amber{0xF0A020, Surface::Glow}, white{0xE8E4DC, Surface::Glow};
  PlaceEvery(5, 10, [&](float z) {
    for (float side : {-1.f, 1.f}) {
      SetOriginAtRoadLevel(z, side * distance);
      props.Box({0, h, 0}, {.12f, .2f, .16f}, side > 0 ? amber : white);
    }
  });
}

void CommonProps::ForLampsInReach(const std::function<void(float)>& addLight) {
  constexpr float spacing = Course::lampSpacing;  // the first lamp of a piece is half of it from the piece's beginning
  constexpr int lampsBeyondEnd = 2;               // number of lamps on each neighbouring piece whose light can reach this piece
  for (float z = (.5f - lampsBeyondEnd) * spacing; z < course.length + lampsBeyondEnd * spacing; z += spacing) addLight(z);
}

}  // namespace content
