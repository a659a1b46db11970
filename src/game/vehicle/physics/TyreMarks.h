#pragma once
#include <array>
#include <functional>
#include "engine/core/Maths.h"
#include "engine/core/Object.h"

class SkidLine;

namespace KovraEngine {

// The marks that a car's rear tyres leave on the road. A mark ends where its tyre lifts off or stops sliding, and where the
// car was put elsewhere.
class TyreMarks {
 public:
  struct Tyre {
    bool isSliding = false;  // on the road
    engine::Vector3 place{0};
  };
  using Maker = std::function<engine::Ref<SkidLine>()>;
  void Draw(const std::array<Tyre, 2>& rear, const Maker& newMark);  // once a frame
  void End() { marks = {}; }

 private:
  std::array<engine::Ref<SkidLine>, 2> marks;  // that are being drawn
};

}  // namespace KovraEngine
