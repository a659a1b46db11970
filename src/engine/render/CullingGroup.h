#pragma once
#include <utility>
#include <vector>
#include "engine/core/Callback.h"
#include "engine/core/Maths.h"
#include "engine/core/Object.h"
#include "engine/render/Frustum.h"

namespace engine {

class Camera;

// Reports which of its spheres a camera sees, and how far away they are. All groups are updated once per frame, before anything is
// drawn.
class CullingGroup {
 public:
  struct Sphere {
    Vector3 center{0};
    float radius = 0;
    static Sphere Around(const Bounds& box) { return {box.center, Magnitude(box.extents)}; }
  };
  struct Change {
    int index;  // of the sphere
    bool isVisible;
    int band;  // index of the distance band: see SetBands
  };

  CullingGroup();
  CullingGroup(const CullingGroup&) = delete;
  CullingGroup& operator=(const CullingGroup&) = delete;
  ~CullingGroup();

  Ref<Camera> camera;  // null: nothing is visible
  // Called for each sphere whose visibility or band has changed. A new sphere counts as invisible, and in band 0.
  Callback<const Change&> changed;
  void SetSpheres(std::vector<Sphere> to);
  // Sets the distances from the camera at which the bands end, in m, ascending. One more band begins at the last distance.
  void SetBands(std::vector<float> ends) { bandEnds = std::move(ends); }

  static void UpdateAll();

 private:
  struct State {
    bool isVisible = false;
    int band = 0;
    bool operator==(const State&) const = default;
  };
  void Update();
  std::vector<Change> UpdateStates();

  std::vector<Sphere> spheres;
  std::vector<State> states;  // of the spheres, in the same order
  std::vector<float> bandEnds;
};

}  // namespace engine
