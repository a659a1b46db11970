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

using Bodies = std::vector<Ref<RigidBody>>;
static bool IsIn(const Bodies& bodies, const Ref<RigidBody>& body) { return std::ranges::find(bodies, body) != bodies.end(); }

static Bodies BodiesNear(Vector3 position, float radius) {
  Bodies bodies;
  for (const Ref<engine::Collider>& collider : engine::Physics::OverlapSphere(position, radius)) {
    const Ref<RigidBody> body = collider->Body();
    if (body && !IsIn(bodies, body)) bodies.push_back(body);
  }
  return bodies;
}

// Returns the bodies that the near plane may cut: those in the space between the eye and this plane.
static Bodies BodiesAtNearPlane(const engine::Camera& camera) {
  const Vector3 toNearPlane = camera.object->Transform()->Forward() * camera.nearPlane;
  const float radius = camera.nearPlane * .8f;  // large enough for the corners of the plane
  return BodiesNear(engine::PositionOf(camera) + toNearPlane * .5f, radius);
}

void NearObjectHider::HideNearObjects(const engine::Camera& camera, const engine::SceneObject& subject) {
  constexpr float slowTimeScale = .6f;   // time scale below which splinters are hidden, too
  constexpr float splinterRange = 2.5f;  // m from the camera; nearer splinters would cover much of the picture
  const bool hidesSplinters = engine::Clock::scale < slowTimeScale;
  const Vector3 eye = engine::PositionOf(camera);

  // Objects reappear at a larger distance than that at which they are hidden, so that tumbling objects don't flicker.
  const float reappearDistance = hidesSplinters ? splinterRange + 1 : 1.5f;  // m
  ShowObjectsBeyond(reappearDistance, eye);

  for (const Ref<RigidBody>& body : BodiesAtNearPlane(camera))
    if (body->object != &subject) Hide(body);
  if (!hidesSplinters) return;
  for (const Ref<RigidBody>& body : BodiesNear(eye, splinterRange)) {
    const bool isSplinter = body->object->layer == Layers::Default;  // cars are on other layers
    if (isSplinter) Hide(body);
  }
}

void NearObjectHider::Hide(const Ref<RigidBody>& body) {
  if (IsIn(hiddenBodies, body)) return;
  SetBodyVisible(*body, false);
  hiddenBodies.push_back(body);
}

void NearObjectHider::ShowObjectsBeyond(float distance, Vector3 eye) {
  if (hiddenBodies.empty()) return;
  const Bodies nearBodies = BodiesNear(eye, distance);
  std::erase_if(hiddenBodies, [&](const Ref<RigidBody>& body) {
    if (!body) return true;  // destroyed meanwhile
    const bool hasPassed = !IsIn(nearBodies, body);
    if (hasPassed) SetBodyVisible(*body, true);
    return hasPassed;
  });
}

void NearObjectHider::ShowAll() {
  for (const Ref<RigidBody>& body : hiddenBodies)
    if (body) SetBodyVisible(*body, true);
  hiddenBodies.clear();
}
