#pragma once
#include <vector>
#include "engine/core/Callback.h"
#include "engine/core/Maths.h"
#include "engine/core/Object.h"
#include "engine/render/Frustum.h"

namespace engine {

class Camera;
class Transform;

// Watches spheres for a camera: whether each is in view, and in which band of distance it lies. Asked once a frame, before
// anything is drawn; disposed of by letting it go.
class CullingGroup {
 public:
  struct Sphere {
    Vector3 center{0};
    float radius = 0;
  };
  struct Change {
    int index;
    bool isVisible, wasVisible;
    int band, lastBand;
  };

  CullingGroup();
  CullingGroup(const CullingGroup&) = delete;
  CullingGroup& operator=(const CullingGroup&) = delete;
  ~CullingGroup();

  bool isEnabled = true;
  Ref<Camera> camera;               // none: nothing is in view
  Callback<const Change&> changed;  // of each sphere that came or went, or changed its band
  void SetSpheres(std::vector<Sphere> to);
  void SetBands(std::vector<float> ends) { bands = std::move(ends); }  // metres; one more band lies beyond the last
  void SetReference(Vector3 place) {                                   // from where distances are measured
    follows = nullptr;
    reference = place;
  }
  void SetReference(Ref<Transform> to) { follows = to; }

  bool IsVisible(int index) const { return states.at(size_t(index)).visible; }
  int Band(int index) const { return states.at(size_t(index)).band; }
  std::vector<int> Find(bool visible, int band = -1) const;  // -1: in any band

  static void UpdateAll();

 private:
  struct State {
    bool visible = false;
    int band = 0;
  };
  void Update(const FrustumPlanes& planes);  // of its camera
  std::vector<Sphere> spheres;
  std::vector<State> states;
  std::vector<float> bands;
  Vector3 reference{0};
  Ref<Transform> follows;
};

}  // namespace engine
