#pragma once
#include <utility>
#include <vector>
#include "engine/core/Callback.h"
#include "engine/core/Maths.h"
#include "engine/core/Object.h"
#include "engine/render/Frustum.h"

namespace engine {

class Camera;
class Transform;

// Tracks for a number of spheres whether a camera sees them, and in which distance band they are. Updated once per
// frame, before anything is drawn.
class CullingGroup {
 public:
  struct Sphere {
    Vector3 center{0};
    float radius = 0;
  };
  struct Change {
    int index;
    bool isVisible;
    bool wasVisible;
    int band;
    int previousBand;
  };

  CullingGroup();
  CullingGroup(const CullingGroup&) = delete;
  CullingGroup& operator=(const CullingGroup&) = delete;
  ~CullingGroup();

  bool isEnabled = true;
  Ref<Camera> camera;  // null: nothing is visible
  // Called for each sphere whose visibility or band has changed. A new sphere counts as invisible, and in band 0.
  Callback<const Change&> changed;
  void SetSpheres(std::vector<Sphere> to);
  // Where each band ends, in m from the reference, ascending; there is another band beyond the last.
  void SetBands(std::vector<float> ends) { bands = std::move(ends); }
  void SetReference(Vector3 position) {  // origin of the distances
    referenceTransform = nullptr;
    referencePosition = position;
  }
  void SetReference(Ref<Transform> to) { referenceTransform = to; }

  bool IsVisible(int index) const { return states.at(size_t(index)).isVisible; }
  int Band(int index) const { return states.at(size_t(index)).band; }
  std::vector<int> Find(bool isVisible, int band = -1) const;  // the visible or the invisible spheres; -1: in any band

  static void UpdateAll();

 private:
  struct State {
    bool isVisible = false;
    int band = 0;
  };
  void Update(const FrustumPlanes& planes);  // planes: of its camera
  std::vector<Sphere> spheres;
  std::vector<State> states;
  std::vector<float> bands;
  Vector3 referencePosition{0};
  Ref<Transform> referenceTransform;
};

}  // namespace engine
