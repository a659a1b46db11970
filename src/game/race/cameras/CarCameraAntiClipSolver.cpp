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
  engine::Ref<CarCamera> chaseCamera = object->Get<CarCamera>();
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
  constexpr float step = .05f;  // m by which the search continues behind a body
  float passedDistance = 0;
  for (int i = 0; i < maxBodies; ++i) {
    RaycastHit hit =
        Physics::Raycast(from + direction * passedDistance, direction, length - passedDistance, mask, engine::Triggers::Ignore);
    if (!hit) return hit;
    hit.distance += passedDistance;
    if (!hit.collider->Body()) return hit;
    passedDistance = hit.distance + step;
  }
  return {};
}

// Returns the point near the car from which obstacles are searched. A car can fly through a roof, which is invisible from above;
// the point then stays between road and roof.
Vector3 CarCameraAntiClipSolver::SearchOrigin(Vector3 car) const {
  constexpr float startHeight = .5f, maxDepth = 20, flyingHeight = 3, margin = .2f;  // m
  Vector3 subject = car + m_SubjectOffset;
  const RaycastHit road = RaycastStaticObjects(car + engine::Vector3Up * startHeight, -engine::Vector3Up, maxDepth, m_LayerMask);
  // A second ray goes up from the road, and finds a roof below the car.
  const Vector3 aboveRoad(subject.x, road ? road.point.y + margin : car.y, subject.z);
  const RaycastHit roof = RaycastStaticObjects(aboveRoad, engine::Vector3Up, subject.y - aboveRoad.y, m_LayerMask);
  // A car more than flyingHeight above the roof's underside flies above the whole roof.
  if (roof && car.y < roof.point.y + flyingHeight) subject.y = roof.point.y - margin;
  return subject;
}
Vector3 CarCameraAntiClipSolver::SearchOriginOfSubject() const {
  return SearchOrigin(m_SubjectTransform ? m_SubjectTransform->Position() : engine::Vector3Zero);
}

bool CarCameraAntiClipSolver::IsFree(const engine::Transform& car, Vector3 position, float margin) const {
  const Vector3 subject = SearchOrigin(car.Position());
  return !RaycastStaticObjects(subject, Normalized(position - subject), Distance(position, subject) + margin, m_LayerMask);
}

// Slides the camera along walls until nothing stands between it and the car.
Vector3 CarCameraAntiClipSolver::SlideAlongWalls(Vector3 position) const {
  const Vector3 subject = SearchOriginOfSubject();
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
  const Vector3 way = easedPosition - freePosition;
  const float distance = engine::Magnitude(way);
  if (distance < negligible) return freePosition;

  // The eased position may be in a wall. Goes there from the free position, as far as the way is free.
  const RaycastHit hit = RaycastStaticObjects(freePosition, way / distance, distance + m_CameraRadius, m_LayerMask);
  const float freeShare = hit ? std::max(hit.distance - m_CameraRadius, 0.f) / distance : 1;
  const Vector3 position = freePosition + way * freeShare;
  mEasedShift = position - intendedPosition;
  return position;
}

// A camera that moves far in one frame has cut to another place, where the ground below its previous position is irrelevant.
void CarCameraAntiClipSolver::ForgetPositionBeforeCut(Vector3 position) {
  constexpr float cutDistance = 8;  // m
  if (Distance(mPrevCameraPos, position) <= cutDistance) return;
  // The new position may be below the ground, but the car isn't.
  mPrevCameraPos = {position.x, std::max(position.y, SearchOriginOfSubject().y), position.z};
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
  ForgetPositionBeforeCut(position);
  const float neededLift = LiftNeededAboveGround(position);
  if (neededLift > 0) mGroundDepenetration = neededLift;
  position.y += mGroundDepenetration;

  constexpr float minEaseTime = .01f;  // s
  const float rate = 1 / std::max(m_GroundDepenetrationEaseTime, minEaseTime);
  mGroundDepenetration *= 1 - engine::Clamp01(rate * Timers::GameDT());
  return position;
}
