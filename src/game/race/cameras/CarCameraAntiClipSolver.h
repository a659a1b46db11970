#pragma once
#include "engine/core/Transform.h"

namespace engine {
class Camera;
struct RaycastHit;
}  // namespace engine

// Keeps the chase camera out of walls and ground, by sliding it along obstacles between camera and car.
class CarCameraAntiClipSolver : public engine::Component {
 public:
  void Run(float weight);
  void Idle();  // call in frames without Run
  engine::Ref<engine::Transform> SubjectTransform() const { return m_SubjectTransform; }
  void SetSubjectTransform(engine::Ref<engine::Transform> to) { m_SubjectTransform = to; }
  void SetObstacles(int layerMask, engine::Vector3 subjectOffset) {
    m_LayerMask = layerMask;
    m_SubjectOffset = subjectOffset;
  }

  // True if nothing is between the position and the subject, nor within "margin" metres beyond the position.
  bool IsFree(engine::Vector3 position, float margin) const;

  // Returns the first hit that isn't debris.
  static engine::RaycastHit RaycastIgnoringDebris(engine::Vector3 from, engine::Vector3 direction, float length, int mask);

  void Declare(engine::Declaration& d) override;
  void AtCreation() override;

 private:
  engine::Vector3 RaycastOrigin() const;
  void Solve();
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
  float mGroundDepenetration = 0;  // m by which the camera is still lifted
};
