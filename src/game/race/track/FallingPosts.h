#pragma once
#include <array>
#include "engine/core/Maths.h"
#include "engine/core/Scene.h"

namespace KovraEngine {

class DriftCar;

// What stands upright beside a road and gives way to a car.
struct Post {
  enum class Kind { Lamp, Tree, Bollard, SnowPole, Marker } kind;
  engine::Vector3 foot;
};
struct PostLook {
  const char* name;
  float height;  // m
  float hard;    // how its fall sounds, and shakes the camera
};
const PostLook& LookOf(Post::Kind kind);
inline constexpr float postTurnsAbout = .35f;  // of its height: there is the middle of one that flies

// Those of a piece of road, in its space.
class PostsOfPiece : public engine::Component {
 public:
  std::vector<Post> posts;
  std::vector<engine::Vector3> bridges;  // and mouths of tunnels: where one drives below something
  void Declare(engine::Declaration& d) override;
};

// Posts give way to the player's car, and cost it no speed: they leave the piece of road that they are drawn with, and fly off.
class FallingPosts : public engine::Component {
 public:
  void EachFrame() override;
  void AtDisable() override;

 private:
  struct Flying {
    engine::Ref<engine::SceneObject> thing;
    engine::Vector3 velocity{0}, axis{1, 0, 0};  // m/s
    float spin = 0, time = 0, ground = 0;        // degrees in a second; s; m
  };
  void KnockDown(const Post& post, engine::Vector3 foot, DriftCar& car);
  engine::SceneObject& Throw(const PostLook& look, engine::Vector3 foot, const DriftCar& car);
  void Fly(float delta);

  static constexpr float nowhere = 1e6f;  // m
  // Feet of the last ones, x and z; the camera has passed those before.
  std::array<engine::Vector2, 4> fallen{
      engine::Vector2(nowhere), engine::Vector2(nowhere), engine::Vector2(nowhere), engine::Vector2(nowhere)};
  size_t next = 0;
  std::vector<Flying> flying;
};

}  // namespace KovraEngine
