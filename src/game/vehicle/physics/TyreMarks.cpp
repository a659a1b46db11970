#include "game/vehicle/physics/TyreMarks.h"
#include "game/race/effects/SkidLine.h"

namespace KovraEngine {

static constexpr float maxStep = 10;  // m that a tyre can move in a frame; if it moves further, a new mark begins

void TyreMarks::Draw(const std::array<Tyre, 2>& rear, const MarkFactory& newMark) {
  for (size_t i = 0; i < rear.size(); ++i) {
    engine::Ref<SkidLine>& mark = marks[i];
    const bool isElsewhere = mark && mark->numPoints() && engine::Distance(mark->finalPoint(), rear[i].position) > maxStep;
    if (!rear[i].isSliding || isElsewhere) mark = nullptr;
    if (!rear[i].isSliding) continue;
    if (!mark) mark = newMark();
    mark->addPoint(rear[i].position);
  }
}

}  // namespace KovraEngine
