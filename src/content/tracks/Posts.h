#pragma once
#include "content/tracks/TrackMaker.h"
#include "engine/core/Scene.h"

namespace KovraEngine {
class DriftCar;
}

namespace content {

void BuildLampPost(MeshBuilder& to, int side, float height, uint32_t colour, bool lit);
void BuildTree(MeshBuilder& to, float crown, uint32_t shape);  // m that it is high
void BuildBollard(MeshBuilder& to);
void BuildSnowPole(MeshBuilder& to);

// What was added since the mesh had so many vertices is a post that stands there, in the builder's frame: once it is knocked down, it
// is drawn no more. Its pole gets thinner as the camera comes close, see ThinOut.
void MarkPost(MeshBuilder& things, size_t since);

// Posts give way to the player's car, and cost it no speed: they leave the piece of road that they are drawn with, and fly off.
class FallingPosts : public engine::Component {
 public:
  void EachFrame() override;
  void AtDisable() override;

 private:
  struct Flying {
    engine::Ref<engine::SceneObject> thing;
    Vector3 velocity{0}, axis{1, 0, 0};  // m/s
    float spin = 0, time = 0;            // degrees in a second; s
  };
  void KnockDown(const Post& post, Vector3 foot, KovraEngine::DriftCar& car);
  engine::SceneObject& Throw(const char* name, Vector3 middle, const KovraEngine::DriftCar& car);
  void Fly(float delta);

  static constexpr float nowhere = 1e6f;  // m
  // Feet of the last ones, x and z; the camera has passed those before.
  std::array<Vector2, 4> fallen{Vector2(nowhere), Vector2(nowhere), Vector2(nowhere), Vector2(nowhere)};
  size_t next = 0;
  std::vector<Flying> flying;
};

}  // namespace content
