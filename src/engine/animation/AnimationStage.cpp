// The stage of each frame in which everything that is animated advances.
#include "engine/animation/Animator.h"
#include "engine/animation/Timeline.h"
#include "engine/animation/VirtualCamera.h"
#include "engine/core/Frame.h"
#include "engine/core/LiveInstances.h"
#include "engine/core/Static.h"

namespace engine {

static void AdvanceAnimators() {
  const std::vector<Animator*> animators = LiveInstances<Animator>();  // a copy, since events may create or destroy animators
  for (Animator* animator : animators) {
    if (animator->IsDestroyed() || !animator->IsEnabled()) continue;
    try {
      animator->Update(animator->IsUnscaled() ? Clock::realDelta : Clock::delta);
    } catch (...) {
      ReportException(animator);
    }
  }
}

static const AtStartup registerAnimationStage([] {
  stages[int(Stage::Animation)] = [] {
    AdvanceAnimators();
    AdvanceTimelines();
    UpdateVirtualCameras();
  };
});

}  // namespace engine
