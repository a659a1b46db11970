/*
 * Stops drawing bodies that come too close to the camera and draws them again once they are far
 * enough away. LeaveOut first restores what has left a sphere around the eye, then adds bodies at
 * the near plane and, in slow motion, nearby ones on the default layer. The list leftOut is the
 * only record of what to restore, so switching a body off and listing it belong together.
 */
#include "game/race/cameras/FlyingThrough.h"
#include "core/Layers.h"
#include "engine/core/Frame.h"
#include "engine/physics/Collider.h"
#include "engine/physics/PhysicsQueries.h"
#include "engine/physics/RigidBody.h"
#include "engine/render/Camera.h"
#include "engine/render/Renderer.h"

using engine::Ref, engine::RigidBody, engine::Vector3;

static void Draw(const RigidBody& body, bool isDrawn) {
  for (const Ref<engine::MeshRenderer>& part : body.object->All<engine::MeshRenderer>(engine::Reach::Below, true))
    part->isLeftOut = !isDrawn;
}

static std::vector<Ref<RigidBody>> BodiesNear(Vector3 place, float reach) {
  std::vector<Ref<RigidBody>> bodies;
  // A body with several colliders is listed once; colliders without a body are skipped.
  for (const Ref<engine::Collider>& collider : engine::Physics::OverlapSphere(place, reach))
    if (const Ref<RigidBody> body = collider->Body(); body && std::ranges::find(bodies, body) == bodies.end())
      bodies.push_back(body);
  return bodies;
}

void FlyingThrough::LeaveOut(const engine::Camera& camera, const engine::SceneObject& subject) {
  constexpr float slow = .6f, splinterRange = 2.5f;  // time scale; m from the camera within which splinters would hide the scene
  const bool isSlow = engine::Clock::scale < slow;
  const float showAgainDistance =
      isSlow ? splinterRange + 1 : 1.5f;  // m; larger than the hiding distance, so that a tumbling object doesn't flicker
  const Vector3 eye = engine::PlaceOf(camera), ahead = camera.object->Transform()->Forward() * camera.nearPlane;
  // With nothing left out, this saves a physics query.
  const std::vector<Ref<RigidBody>> near = leftOut.empty() ? leftOut : BodiesNear(eye, showAgainDistance);
  std::erase_if(leftOut, [&](const Ref<RigidBody>& body) {
    // An empty reference has nothing to draw and just leaves the list.
    const bool isPast = !body || std::ranges::find(near, body) == near.end();
    if (body && isPast) Draw(*body, true);
    return isPast;
  });
  const auto leaveOut = [&](const Ref<RigidBody>& body) {
    if (body->object == &subject || std::ranges::find(leftOut, body) != leftOut.end()) return;
    Draw(*body, false);
    leftOut.push_back(body);
  };
  // With a near plane at 0.3 m, the sphere's centre is 0.15 m ahead and its radius 0.24 m, so it
  // reaches 0.39 m ahead.
  for (const Ref<RigidBody>& body : BodiesNear(eye + ahead * .5f, camera.nearPlane * .8f)) leaveOut(body);
  if (!isSlow) return;
  for (const Ref<RigidBody>& body : BodiesNear(eye, splinterRange))
    if (body->object->layer == Layers::Default) leaveOut(body);
}

void FlyingThrough::ShowAgain() {
  for (const Ref<RigidBody>& body : leftOut)
    if (body) Draw(*body, true);
  leftOut.clear();
}
