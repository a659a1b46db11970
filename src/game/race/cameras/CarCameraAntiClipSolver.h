#pragma once
#include "engine/core/Transform.h"

namespace engine {
class Camera;
struct RaycastHit;
}  // namespace engine

// Keeps the chase camera out of walls and ground: slides it along obstacles until the filmed car, the subject, is visible.
class CarCameraAntiClipSolver : public engine::Component {
 public:
  void SetSubjectTransform(engine::Ref<engine::Transform> to) { m_SubjectTransform = to; }
  // subjectOffset: m from a car's position to the point that must stay visible
  void SetObstacles(int layerMask, engine::Vector3 subjectOffset) {
    m_LayerMask = layerMask;
    m_SubjectOffset = subjectOffset;
  }
  void Run();        // moves the camera; call it once per frame
  void SkipFrame();  // clears the last correction; call it in frames without Run

  // True if nothing stands between the position and this car, nor within `margin` m beyond the position. car: any, not only the
  // subject
  bool IsFree(const engine::Transform& car, engine::Vector3 position, float margin) const;

  // Returns the first hit that isn't an object with a body, such as a car or debris.
  static engine::RaycastHit RaycastStaticObjects(engine::Vector3 from, engine::Vector3 direction, float length, int mask);

  void Declare(engine::Declaration& d) override;
  void AtCreation() override;

 private:
  engine::Vector3 VisiblePoint(engine::Vector3 car) const;  // the point of a car at this position that must stay visible
  engine::Vector3 VisiblePointOfSubject() const;

  // The steps of Run, which moves the camera only after the last one. Each takes a position and returns the corrected one.
  engine::Vector3 SlideAlongWalls(engine::Vector3 position) const;
  engine::Vector3 KeepNearPlaneFree(engine::Vector3 position) const;
  engine::Vector3 EaseShift(engine::Vector3 intendedPosition, engine::Vector3 freePosition);
  engine::Vector3 KeepAboveGround(engine::Vector3 position);

  void ResetAfterCut(engine::Vector3 position);
  float LiftNeededAboveGround(engine::Vector3 position) const;  // m; 0 if the position is high enough

  // ---- settings
  engine::Ref<engine::Transform> m_SubjectTransform;
  engine::Vector3 m_SubjectOffset{0};       // see SetObstacles
  int m_LayerMask = -1;                     // -1: all layers
  float m_CameraRadius = .5f;               // m
  int m_Iterations = 4;                     // number of walls along which the camera slides in one frame
  float m_MinGroundDistance = .25f;         // m
  float m_GroundDepenetrationEaseTime = 2;  // s

  // ---- state
  engine::Ref<engine::Camera> mCamera;
  engine::Vector3 mPrevCameraPos{0};  // position in the last frame
  engine::Vector3 mEasedShift{0};     // correction of the intended position, which changes gradually
  float mGroundDepenetration = 0;     // m by which the camera is raised after it was too close to the ground; decreases to 0
};
