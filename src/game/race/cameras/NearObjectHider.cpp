#include "game/race/cameras/NearObjectHider.h"
#include "core/Layers.h"
#include "engine/core/Frame.h"
#include "engine/physics/Collider.h"
#include "engine/physics/PhysicsQueries.h"
#include "engine/physics/RigidBody.h"
#include "engine/render/Camera.h"
#include "engine/render/Renderer.h"

using engine::Ref, engine::RigidBody, engine::Vector3;

static void SetBodyVisible(const RigidBody& body, bool isVisible) {
  for (const Ref<engine::MeshRenderer>& part :
      body.object->All<engine::MeshRenderer>(engine::Scope::Descendants, engine::Inactive::Include))
    part->isShadowOnly = !isVisible;
}

static std::vector<Ref<RigidBody>> BodiesNear(Vector3 position, float radius) {
  std::vector<Ref<RigidBody>> bodies;
  for (const Ref<engine::Collider>& collider : engine::Physics::OverlapSphere(position, radius)) {
    const Ref<RigidBody> body = collider->Body();
    const bool isKnown = std::ranges::find(bodies, body) != bodies.end();
    if (body && !isKnown) bodies.push_back(body);
  }
  return bodies;
}

void NearObjectHider::HideNearObjects(const engine::Camera& camera, const engine::SceneObject& subject) {
  constexpr float slowTimeScale = .6f;    // time scale below which splinters are hidden, too
  constexpr float showAgainRange = 1.5f;  // m
  constexpr float splinterRange = 2.5f;   // distance in m from the camera within which splinters would hide the scene
  const bool isSlow = engine::Clock::scale < slowTimeScale;
  const Vector3 eye = engine::PositionOf(camera);
  // Objects reappear at a larger distance than that at which they are hidden, so that tumbling objects don't flicker.
  const float showAgainDistance = isSlow ? splinterRange + 1 : showAgainRange;  // m
  ShowObjectsBeyond(showAgainDistance, eye);

  const auto hide = [&](const Ref<RigidBody>& body) {
    if (body->object == &subject || std::ranges::find(hiddenBodies, body) != hiddenBodies.end()) return;
    SetBodyVisible(*body, false);
    hiddenBodies.push_back(body);
  };
  // A sphere around the space between the eye and the near plane, large enough for the corners of the plane.
  const Vector3 toNearPlane = camera.object->Transform()->Forward() * camera.nearPlane;
  for (const Ref<RigidBody>& body : BodiesNear(eye + toNearPlane * .5f, camera.nearPlane * .8f)) hide(body);
  if (!isSlow) return;
  for (const Ref<RigidBody>& body : BodiesNear(eye, splinterRange)) {
    const bool isSplinter = body->object->layer == Layers::Default;  // cars are on other layers
    if (isSplinter) hide(body);
  }
}

void NearObjectHider::ShowObjectsBeyond(float distance, Vector3 eye) {
  if (hiddenBodies.empty()) return;
  const std::vector<Ref<RigidBody>> nearBodies = BodiesNear(eye, distance);
  std::erase_if(hiddenBodies, [&](const Ref<RigidBody>& body) {
    if (!body) return true;
    const bool isPast = std::ranges::find(nearBodies, body) == nearBodies.end();
    if (isPast) SetBodyVisible(*body, true);
    return isPast;
  });
}

void NearObjectHider::ShowAll() {
  for (const Ref<RigidBody>& body : hiddenBodies)
    if (body) SetBodyVisible(*body, true);
  hiddenBodies.clear();
}
