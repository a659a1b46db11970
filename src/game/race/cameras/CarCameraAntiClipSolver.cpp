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
  engine::Ref<CarCamera> chase = object->Get<CarCamera>();
  mCamera = chase ? chase->Camera() : nullptr;
  if (!mCamera) mCamera = object->Get<engine::Camera>(engine::Reach::Below, true);
  Idle();
}

void CarCameraAntiClipSolver::Idle() {
  if (mCamera) mPrevCameraPos = mCamera->object->Transform()->Position();
  mEasedShift = engine::Vector3Zero;
}

void CarCameraAntiClipSolver::Run(float weight) {
  if (!mCamera) return;
  Solve();
  KeepNearPlaneFree();
  EaseShift();
  KeepAboveGround();
  engine::Transform& place = *mCamera->object->Transform();
  place.SetPosition(engine::Lerp(place.Position(), mAdjustedPos, weight));
  mPrevCameraPos = place.Position();
}

RaycastHit CarCameraAntiClipSolver::FirstWall(Vector3 from, Vector3 way, float length, int mask) {
  constexpr int maxDebris = 8;
  float passed = 0;
  for (int i = 0; i < maxDebris; ++i) {
    RaycastHit hit = Physics::Raycast(from + way * passed, way, length - passed, mask, engine::Triggers::Ignore);
    if (!hit) return hit;
    hit.distance += passed;
    if (!hit.collider->Body()) return hit;
    passed = hit.distance + .05f;
  }
  return {};
}

// Returns the point from which obstacles are searched. A car can fly through a roof, which is invisible from above; the point then
// stays between road and roof.
Vector3 CarCameraAntiClipSolver::Subject() const {
  constexpr float sunk = .5f, maxDepth = 20, over = 3, below = .2f;  // m
  const Vector3 car = m_SubjectTransform ? m_SubjectTransform->Position() : engine::Vector3Zero;
  Vector3 subject = car + m_SubjectOffset;
  const RaycastHit road = FirstWall(car + engine::Vector3Up * sunk, -engine::Vector3Up, maxDepth, m_LayerMask);
  const Vector3 foot(subject.x, road ? road.point.y + below : car.y, subject.z);
  const RaycastHit roof = FirstWall(foot, engine::Vector3Up, subject.y - foot.y, m_LayerMask);
  if (roof && car.y < roof.point.y + over) subject.y = roof.point.y - below;  // otherwise the car flies above the whole roof
  return subject;
}

bool CarCameraAntiClipSolver::IsFree(Vector3 place, float room) const {
  const Vector3 subject = Subject();
  return !FirstWall(subject, Normalized(place - subject), Distance(place, subject) + room, m_LayerMask);
}

void CarCameraAntiClipSolver::Solve() {
  const Vector3 subject = Subject();
  mAdjustedPos = mCamera->object->Transform()->Position();
  for (int i = 0; i < m_Iterations; ++i) {
    const Vector3 way = Normalized(mAdjustedPos - subject);
    const RaycastHit hit = FirstWall(subject, way, Distance(mAdjustedPos, subject) + m_CameraRadius, m_LayerMask);
    if (!hit) return;
    const Vector3 before = subject + way * std::max(hit.distance - m_CameraRadius, 0.f), back = before - mAdjustedPos;
    mAdjustedPos += engine::Project(back, hit.normal);  // moves out of the wall, not along it
  }
}

// Moves the camera so that the corners of its near plane are free. Beside a tunnel wall or below a vault, the line between camera
// and car can be free while the edge of the picture shows the outside of the tunnel. Checks the Default layer only, since the
// colliders of open roads' walls are higher than the visible walls.
void CarCameraAntiClipSolver::KeepNearPlaneFree() {
  constexpr float more = 1.1f;  // a boost may widen the view in the next frame
  const Vector3 eye = mCamera->object->Transform()->Position();
  for (const float x : {0, 1})
    for (const float y : {0, 1}) {
      const Vector3 corner = (mCamera->ViewportToWorld({x, y, mCamera->nearPlane}) - eye) * more;
      const RaycastHit hit = FirstWall(mAdjustedPos, Normalized(corner), engine::Magnitude(corner), LayerMasks::Default);
      if (hit) mAdjustedPos += engine::Project(hit.point - mAdjustedPos - corner, hit.normal);
    }
}

// Limits the speed of the correction. When a car flies into a tunnel, the roof suddenly stands between camera and car. The camera
// then moves below the roof over several frames, without entering a wall.
void CarCameraAntiClipSolver::EaseShift() {
  constexpr float maxSpeed = 60;  // m/s
  const Vector3 free = mCamera->object->Transform()->Position();
  mEasedShift = engine::MoveTowards(mEasedShift, mAdjustedPos - free, maxSpeed * Timers::GameDT());
  const Vector3 back = free + mEasedShift - mAdjustedPos;
  const float length = engine::Magnitude(back);
  if (length < .01f) return;
  const RaycastHit hit = FirstWall(mAdjustedPos, back / length, length + m_CameraRadius, m_LayerMask);
  mAdjustedPos += back * (hit ? std::max(hit.distance - m_CameraRadius, 0.f) / length : 1);
  mEasedShift = mAdjustedPos - free;
}

void CarCameraAntiClipSolver::KeepAboveGround() {
  constexpr float cutDistance = 8;  // m per frame; after a cut, the ground below the previous position is irrelevant
  if (Distance(mPrevCameraPos, mAdjustedPos) > cutDistance) {
    mPrevCameraPos = {mAdjustedPos.x, std::max(mAdjustedPos.y, Subject().y), mAdjustedPos.z};
    mGroundDepenetration = 0;
  }
  const float minHeight = m_MinGroundDistance + mCamera->nearPlane, sunk = std::max(mPrevCameraPos.y - mAdjustedPos.y, 0.f);
  const RaycastHit ground =
      Physics::Raycast(mPrevCameraPos, -engine::Vector3Up, minHeight + sunk, m_LayerMask, engine::Triggers::Ignore);
  if (ground && ground.normal.y > .1f && mAdjustedPos.y < ground.point.y + minHeight)
    mGroundDepenetration = ground.point.y + minHeight - mAdjustedPos.y;
  mAdjustedPos.y += mGroundDepenetration;
  const float rate = m_GroundDepenetrationEaseTime < 0 ? 100 : 1 / std::max(m_GroundDepenetrationEaseTime, .01f);
  mGroundDepenetration *= 1 - engine::Clamp01(rate * Timers::GameDT());
}
