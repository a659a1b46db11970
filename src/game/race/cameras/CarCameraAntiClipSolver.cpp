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
  MakeRoomForPicture();
  EaseShift();
  KeepAboveGround();
  engine::Transform& place = *mCamera->object->Transform();
  place.SetPosition(engine::Lerp(place.Position(), mAdjustedPos, weight));
  mPrevCameraPos = place.Position();
}

RaycastHit CarCameraAntiClipSolver::FirstWall(Vector3 from, Vector3 way, float length, int mask) {
  constexpr int mostDebris = 8;
  float gone = 0;
  for (int i = 0; i < mostDebris; ++i) {
    RaycastHit hit = Physics::Raycast(from + way * gone, way, length - gone, mask, engine::Triggers::Ignore);
    if (!hit) return hit;
    hit.distance += gone;
    if (!hit.collider->Body()) return hit;
    gone = hit.distance + .05f;
  }
  return {};
}

// Where it looks from. Cars fly through roofs, of which one sees nothing from above: it stays between the road and them.
Vector3 CarCameraAntiClipSolver::Subject() const {
  constexpr float sunk = .5f, deepest = 20, over = 3, below = .2f;  // m
  const Vector3 car = m_SubjectTransform ? m_SubjectTransform->Position() : engine::Vector3Zero;
  Vector3 subject = car + m_SubjectOffset;
  const RaycastHit road = FirstWall(car + engine::Vector3Up * sunk, -engine::Vector3Up, deepest, m_LayerMask);
  const Vector3 foot(subject.x, road ? road.point.y + below : car.y, subject.z);
  const RaycastHit roof = FirstWall(foot, engine::Vector3Up, subject.y - foot.y, m_LayerMask);
  if (roof && car.y < roof.point.y + over) subject.y = roof.point.y - below;  // else it flies over all of it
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
    mAdjustedPos += engine::Project(back, hit.normal);  // out of the wall, not along it
  }
}

// The picture begins before the camera, and is wide there. Beside a wall or below a vault nothing stands between camera and car, and
// yet one would look out of the tunnel at the picture's edge. Walls of open roads are lower than they feel.
void CarCameraAntiClipSolver::MakeRoomForPicture() {
  constexpr float more = 1.1f;  // a boost widens it in the next frame
  const Vector3 eye = mCamera->object->Transform()->Position();
  for (const float x : {0, 1})
    for (const float y : {0, 1}) {
      const Vector3 corner = (mCamera->ViewportToWorld({x, y, mCamera->nearPlane}) - eye) * more;
      const RaycastHit hit = FirstWall(mAdjustedPos, Normalized(corner), engine::Magnitude(corner), LayerMasks::Default);
      if (hit) mAdjustedPos += engine::Project(hit.point - mAdjustedPos - corner, hit.normal);
    }
}

// Whoever flies into a tunnel has its roof before the camera from one moment to the next: the camera comes below it over some
// frames, but is in no wall meanwhile.
void CarCameraAntiClipSolver::EaseShift() {
  constexpr float quickest = 60;  // m/s
  const Vector3 free = mCamera->object->Transform()->Position();
  mEasedShift = engine::MoveTowards(mEasedShift, mAdjustedPos - free, quickest * Timers::GameDT());
  const Vector3 back = free + mEasedShift - mAdjustedPos;
  const float length = engine::Magnitude(back);
  if (length < .01f) return;
  const RaycastHit hit = FirstWall(mAdjustedPos, back / length, length + m_CameraRadius, m_LayerMask);
  mAdjustedPos += back * (hit ? std::max(hit.distance - m_CameraRadius, 0.f) / length : 1);
  mEasedShift = mAdjustedPos - free;
}

void CarCameraAntiClipSolver::KeepAboveGround() {
  constexpr float cut = 8;  // m in a frame: what lay below it there says nothing of here
  if (Distance(mPrevCameraPos, mAdjustedPos) > cut) {
    mPrevCameraPos = {mAdjustedPos.x, std::max(mAdjustedPos.y, Subject().y), mAdjustedPos.z};
    mGroundDepenetration = 0;
  }
  const float least = m_MinGroundDistance + mCamera->nearPlane, sunk = std::max(mPrevCameraPos.y - mAdjustedPos.y, 0.f);
  const RaycastHit ground =
      Physics::Raycast(mPrevCameraPos, -engine::Vector3Up, least + sunk, m_LayerMask, engine::Triggers::Ignore);
  if (ground && ground.normal.y > .1f && mAdjustedPos.y < ground.point.y + least)
    mGroundDepenetration = ground.point.y + least - mAdjustedPos.y;
  mAdjustedPos.y += mGroundDepenetration;
  const float rate = m_GroundDepenetrationEaseTime < 0 ? 100 : 1 / std::max(m_GroundDepenetrationEaseTime, .01f);
  mGroundDepenetration *= 1 - engine::Clamp01(rate * Timers::GameDT());
}
