#pragma once
#include "engine/core/Transform.h"

namespace engine {
class Camera;
struct RaycastHit;
}  // namespace engine

// Keeps the chase camera out of walls and ground, by sliding it along obstacles between camera and car.
class CarCameraAntiClipSolver : public engine::Component {
 public:
  // The car that must stay visible.
  void SetSubjectTransform(engine::Ref<engine::Transform> to) { m_SubjectTransform = to; }
  // subjectOffset: m from the car's position to the point that must stay visible
  void SetObstacles(int layerMask, engine::Vector3 subjectOffset) {
    m_LayerMask = layerMask;
    m_SubjectOffset = subjectOffset;
  }
  void Run();        // moves the camera; call it once per frame
  void SkipFrame();  // forgets the last correction; call it in frames without Run

  // True if nothing is between the car and the position, nor within "margin" metres beyond the position.
  bool IsFree(const engine::Transform& car, engine::Vector3 position, float margin) const;

  // Returns the first hit that isn't an object with a body, such as a car or debris.
  static engine::RaycastHit RaycastStaticObjects(engine::Vector3 from, engine::Vector3 direction, float length, int mask);

  void Declare(engine::Declaration& d) override;
  void AtCreation() override;

 private:
  engine::Vector3 SearchOrigin(engine::Vector3 car) const;  // point near the car from which obstacles are searched
  engine::Vector3 SearchOriginOfSubject() const;

  // The steps of Run. Each takes the position found so far, and returns the corrected one.
  engine::Vector3 SlideAlongWalls(engine::Vector3 position) const;
  engine::Vector3 KeepNearPlaneFree(engine::Vector3 position) const;
  engine::Vector3 EaseShift(engine::Vector3 intendedPosition, engine::Vector3 freePosition);
  engine::Vector3 KeepAboveGround(engine::Vector3 position);

  void ForgetPositionBeforeCut(engine::Vector3 position);
  float LiftNeededAboveGround(engine::Vector3 position) const;  // m; 0 if the position is high enough

  engine::Ref<engine::Camera> mCamera;
  engine::Ref<engine::Transform> m_SubjectTransform;
  engine::Vector3 m_SubjectOffset{0};
  int m_LayerMask = -1;                     // -1: all layers
  float m_CameraRadius = .5f;               // m
  int m_Iterations = 4;                     // number of walls along which the camera slides in one frame
  float m_MinGroundDistance = .25f;         // m
  float m_GroundDepenetrationEaseTime = 2;  // s

  engine::Vector3 mPrevCameraPos{0};  // position in the last frame
  engine::Vector3 mEasedShift{0};     // correction of the intended position, which changes gradually
  float mGroundDepenetration = 0;     // m by which the camera is raised after it was too close to the ground; decreases to 0
};
