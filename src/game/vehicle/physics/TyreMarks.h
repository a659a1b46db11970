#pragma once
#include <array>
#include <functional>
#include "engine/core/Maths.h"
#include "engine/core/Object.h"

class SkidLine;

namespace KovraEngine {

// Skid marks of a car's rear tyres. A mark ends when its tyre lifts off or stops sliding, and when the car is moved elsewhere.
class TyreMarks {
 public:
  struct Tyre {
    bool isSliding = false;  // the tyre slides on the ground, so it leaves a mark
    engine::Vector3 position{0};
  };
  using MarkFactory = std::function<engine::Ref<SkidLine>()>;
  void Draw(const std::array<Tyre, 2>& rear, const MarkFactory& newMark);  // call once per frame
  void End() { marks = {}; }                                               // call it when the car is moved elsewhere

 private:
  std::array<engine::Ref<SkidLine>, 2> marks;  // marks that are still growing
};

}  // namespace KovraEngine
