#pragma once
#include <algorithm>
#include "engine/core/Scene.h"
#include "engine/render/Lines.h"

// A skid mark on the road, which is removed together with its car, or when the camera is far away.
class SkidLine : public engine::Component {
 public:
  float skidWidth = .3f;                 // m
  engine::Ref<engine::LineRenderer> lr;  // draws the mark
  engine::Ref<engine::SceneObject> parentCar;

  void addPoint(engine::Vector3 point);  // ignored if it is too near to the last one
  void Clear() {
    if (lr) lr->SetCount(0);
  }
  int numPoints() const { return lr ? lr->Count() : 0; }
  engine::Vector3 finalPoint() const { return numPoints() ? lr->Points().back().position : engine::Vector3(0); }

  void Declare(engine::Declaration& d) override;
  void EachFrame() override;

  // ---- not called by the game yet
  void rebuild(int numFrames) {  // keeps only the first numFrames points; a frame adds at most one
    if (lr) lr->SetCount(std::min(numFrames, numPoints()));
  }

 private:
  float _dCheckTimer = 0;  // time in s since the last check whether the mark is too far away to be kept
};
