// The splashes of raindrops on the road.
#include "content/effects/Effects.h"
#include "core/Layers.h"
#include "engine/core/Register.h"
#include "engine/physics/PhysicsQueries.h"

namespace content {

// Moves the plane of the splashes along the road, so that it stays ahead of the camera.
class Splashes : public Component {
 public:
  void AtCreation() override {
    road = SceneObject::Create("road")->Transform();
    object->Get<ParticleSystem>()->planes = {road};
  }
  void AtDestruction() override {
    if (road) road->object->Destroy();
  }
  void AfterFrame() override {
    constexpr float distance = 8;   // m ahead of the camera
    constexpr float maxDepth = 30;  // m; without a road up to there, the plane stays where it is
    const Vector3 origin = object->Transform()->Position() + object->Transform()->Forward() * distance + Vector3Up;
    if (const RaycastHit ground = Physics::RaycastDown(origin, maxDepth, LayerMasks::EngineGround))
      road->SetPositionAndRotation(ground.point, FromToRotation(Vector3Up, ground.normal));
  }

 private:
  Ref<Transform> road;
};
REGISTER(Splashes);

Ref<ParticleSystem> AddSplashes(SceneObject& camera) {
  const Ref<SceneObject> object = SceneObject::Create("RainFx", &camera);  // CameraWeatherFx finds the object by this name
  const Ref<ParticleSystem> particles = object->Add<ParticleSystem>();
  particles->settings = EffectNamed("splashes").front();  // its only layer
  particles->settings.playsOnEnable = true;
  object->SetActive(false);  // inactive until it rains
  object->Add<Splashes>();
  return particles;
}

}  // namespace content
