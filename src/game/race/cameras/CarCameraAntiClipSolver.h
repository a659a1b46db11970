#pragma once
#include "engine/core/Transform.h"

namespace engine {
class Camera;
struct RaycastHit;
}  // namespace engine

// Keeps the chase camera out of walls and ground, by sliding it along obstacles between camera and car.
class CarCameraAntiClipSolver : public engine::Component {
 public:
  void SetSubjectTransform(engine::Ref<engine::Transform> to) { m_SubjectTransform = to; }  // the car that must stay visible
  void Run();                                                                               // moves the camera; call once per frame
  void SkipFrame();                                                                         // call in frames without Run
  void SetObstacles(int layerMask, engine::Vector3 subjectOffset) {
    m_LayerMask = layerMask;
    m_SubjectOffset = subjectOffset;
  }

  // True if nothing is between the car and the position, nor within "margin" metres beyond the position.
  bool IsFree(const engine::Transform& car, engine::Vector3 position, float margin) const;

  // Returns the first hit that isn't debris or another object with a body, such as a car.
  static engine::RaycastHit RaycastIgnoringDebris(engine::Vector3 from, engine::Vector3 direction, float length, int mask);

  void Declare(engine::Declaration& d) override;
  void AtCreation() override;

 private:
  engine::Vector3 RaycastOrigin(engine::Vector3 car) const;
  engine::Vector3 RaycastOrigin() const;  // origin for the car that the camera follows
  void FreeLineOfSight();
  void KeepNearPlaneFree();
  void EaseShift();
  void KeepAboveGround();

  engine::Ref<engine::Camera> mCamera;
  engine::Ref<engine::Transform> m_SubjectTransform;
  engine::Vector3 m_SubjectOffset{0};
  int m_LayerMask = -1;
  float m_CameraRadius = .5f;  // m
  int m_Iterations = 4;
  float m_MinGroundDistance = .25f;         // m
  float m_GroundDepenetrationEaseTime = 2;  // s; a negative value means almost at once

  engine::Vector3 mAdjustedPos{0};
  engine::Vector3 mPrevCameraPos{0};
  engine::Vector3 mEasedShift{0};
  float mGroundDepenetration = 0;  // m by which the camera is raised after it was too close to the ground; decreases to 0
};
