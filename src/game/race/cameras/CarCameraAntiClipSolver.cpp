#include "game/race/cameras/CarCameraAntiClipSolver.h"
#include "core/Layers.h"
#include "core/Timers.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "engine/physics/PhysicsQueries.h"
#include "engine/render/Camera.h"
#include "game/race/cameras/CarCamera.h"

using engine::Distance, engine::Normalized, engine::Physics, engine::RaycastHit, engine::Vector3;

REGISTER(CarCameraAntiClipSolver);

void CarCameraAntiClipSolver::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(m_SubjectTransform);
  FIELD(m_SubjectOffset);
  FIELD(m_LayerMask);
  FIELD(m_CameraRadius);
  FIELD(m_Iterations);
  FIELD(m_MinGroundDistance);
  FIELD(m_GroundDepenetrationEaseTime);
}

void CarCameraAntiClipSolver::AtCreation() {
  const engine::Ref<CarCamera> chaseCamera = object->Get<CarCamera>();
  mCamera = chaseCamera ? chaseCamera->Camera() : nullptr;
  if (!mCamera) mCamera = object->Get<engine::Camera>(engine::Scope::Descendants, engine::Inactive::Include);
  SkipFrame();
}

void CarCameraAntiClipSolver::SkipFrame() {
  if (mCamera) mPrevCameraPos = mCamera->object->Transform()->Position();
  mEasedShift = engine::Vector3Zero;
}

void CarCameraAntiClipSolver::Run() {
  if (!mCamera) return;
  const Vector3 intendedPosition = mCamera->object->Transform()->Position();
  Vector3 position = SlideAlongWalls(intendedPosition);
  position = KeepNearPlaneFree(position);
  position = EaseShift(intendedPosition, position);
  position = KeepAboveGround(position);
  mCamera->object->Transform()->SetPosition(position);
  mPrevCameraPos = position;
}

RaycastHit CarCameraAntiClipSolver::RaycastStaticObjects(Vector3 from, Vector3 direction, float length, int mask) {
  constexpr int maxBodies = 8;
  constexpr float step = .05f;  // m beyond the surface of a body, where the search continues
  float passedDistance = 0;
  for (int i = 0; i < maxBodies; ++i) {
    const Vector3 start = from + direction * passedDistance;
    RaycastHit hit = Physics::Raycast(start, direction, length - passedDistance, mask, engine::Triggers::Ignore);
    if (!hit) return hit;
    hit.distance += passedDistance;
    if (!hit.collider->Body()) return hit;
    passedDistance = hit.distance + step;
  }
  return {};
}

// A car can fly through a tunnel's roof, which is invisible from above. The point then stays between road and roof, so that the
// camera doesn't leave the tunnel.
Vector3 CarCameraAntiClipSolver::VisiblePoint(Vector3 car) const {
  constexpr float margin = .2f;                      // m between a ray or point and the nearest surface
  constexpr float startHeight = .5f, maxDepth = 20;  // m above and below the car, to find the road
  Vector3 point = car + m_SubjectOffset;
  const RaycastHit road = RaycastStaticObjects(car + engine::Vector3Up * startHeight, -engine::Vector3Up, maxDepth, m_LayerMask);

  // A second ray goes up from the road, and finds a roof below the car.
  const Vector3 aboveRoad(point.x, road ? road.point.y + margin : car.y, point.z);
  const RaycastHit roof = RaycastStaticObjects(aboveRoad, engine::Vector3Up, point.y - aboveRoad.y, m_LayerMask);
  constexpr float maxThickness = 3;  // m; a car higher above the roof's underside flies above the whole roof
  if (roof && car.y < roof.point.y + maxThickness) point.y = roof.point.y - margin;
  return point;
}
Vector3 CarCameraAntiClipSolver::VisiblePointOfSubject() const {
  return VisiblePoint(m_SubjectTransform ? m_SubjectTransform->Position() : engine::Vector3Zero);
}

bool CarCameraAntiClipSolver::IsFree(const engine::Transform& car, Vector3 position, float margin) const {
  const Vector3 subject = VisiblePoint(car.Position());
  return !RaycastStaticObjects(subject, Normalized(position - subject), Distance(position, subject) + margin, m_LayerMask);
}

// Slides the camera along walls until nothing stands between it and the car.
Vector3 CarCameraAntiClipSolver::SlideAlongWalls(Vector3 position) const {
  const Vector3 subject = VisiblePointOfSubject();
  for (int i = 0; i < m_Iterations; ++i) {
    const Vector3 direction = Normalized(position - subject);
    const RaycastHit hit = RaycastStaticObjects(subject, direction, Distance(position, subject) + m_CameraRadius, m_LayerMask);
    if (!hit) break;
    const Vector3 positionAtWall = subject + direction * std::max(hit.distance - m_CameraRadius, 0.f);
    const Vector3 correction = positionAtWall - position;
    // Corrects only the part across the wall, so the camera slides along it.
    position += engine::Project(correction, hit.normal);
  }
  return position;
}

// Moves the camera so that the corners of its near plane are free. Beside a tunnel wall or below a vault, the line between camera
// and car can be free while the edge of the picture shows the outside of the tunnel. Checks only the layer Default, to which
// tunnels belong: beside open roads, the colliders are higher than the visible walls.
Vector3 CarCameraAntiClipSolver::KeepNearPlaneFree(Vector3 position) const {
  constexpr float safetyFactor = 1.1f;  // a boost may widen the view in the next frame
  const Vector3 eye = mCamera->object->Transform()->Position();
  for (const float x : {0, 1})
    for (const float y : {0, 1}) {
      const Vector3 corner = (mCamera->ViewportToWorld({x, y, mCamera->nearPlane}) - eye) * safetyFactor;
      const RaycastHit hit = RaycastStaticObjects(position, Normalized(corner), engine::Magnitude(corner), LayerMasks::Default);
      if (!hit) continue;
      const Vector3 cornerInWall = position + corner;
      position += engine::Project(hit.point - cornerInWall, hit.normal);
    }
  return position;
}

// Limits the speed of the correction. When a car flies into a tunnel, the roof suddenly stands between camera and car. The camera
// then moves below the roof over several frames, without entering a wall.
Vector3 CarCameraAntiClipSolver::EaseShift(Vector3 intendedPosition, Vector3 freePosition) {
  constexpr float negligible = .01f;  // m
  constexpr float maxSpeed = 60;      // m/s
  mEasedShift = engine::MoveTowards(mEasedShift, freePosition - intendedPosition, maxSpeed * Timers::GameDT());
  const Vector3 easedPosition = intendedPosition + mEasedShift;
  const Vector3 path = easedPosition - freePosition;
  const float distance = engine::Magnitude(path);
  if (distance < negligible) return freePosition;

  // The eased position may be in a wall. Goes there from the free position, as far as the path is free.
  const RaycastHit hit = RaycastStaticObjects(freePosition, path / distance, distance + m_CameraRadius, m_LayerMask);
  const float freeShare = hit ? std::max(hit.distance - m_CameraRadius, 0.f) / distance : 1;
  const Vector3 position = freePosition + path * freeShare;
  mEasedShift = position - intendedPosition;
  return position;
}

// A camera that moves far in one frame has cut to another place, where the ground below its previous position is irrelevant.
void CarCameraAntiClipSolver::ResetAfterCut(Vector3 position) {
  constexpr float cutDistance = 8;  // m
  if (Distance(mPrevCameraPos, position) <= cutDistance) return;
  // The new position may be below the ground, but the car isn't.
  mPrevCameraPos = {position.x, std::max(position.y, VisiblePointOfSubject().y), position.z};
  mGroundDepenetration = 0;
}

// Searches for the ground from the camera's previous position, which was above it. The new position may already be below the
// ground.
float CarCameraAntiClipSolver::LiftNeededAboveGround(Vector3 position) const {
  constexpr float minNormalY = .1f;  // steeper surfaces are walls
  const float minHeight = m_MinGroundDistance + mCamera->nearPlane;
  const float sinkDepth = std::max(mPrevCameraPos.y - position.y, 0.f);
  const RaycastHit ground = Physics::RaycastDown(mPrevCameraPos, minHeight + sinkDepth, m_LayerMask, engine::Triggers::Ignore);
  if (!ground || ground.normal.y <= minNormalY) return 0;
  return std::max(ground.point.y + minHeight - position.y, 0.f);
}

// Raises the camera at once where it is too near the ground, and slowly returns it to its normal height afterwards.
Vector3 CarCameraAntiClipSolver::KeepAboveGround(Vector3 position) {
  ResetAfterCut(position);
  const float neededLift = LiftNeededAboveGround(position);
  if (neededLift > 0) mGroundDepenetration = neededLift;
  position.y += mGroundDepenetration;

  constexpr float minEaseTime = .01f;  // s
  const float rate = 1 / std::max(m_GroundDepenetrationEaseTime, minEaseTime);
  mGroundDepenetration *= 1 - engine::Clamp01(rate * Timers::GameDT());
  return position;
}
