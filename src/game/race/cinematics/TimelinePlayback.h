#pragma once
#include "engine/animation/Timeline.h"

namespace KovraEngine::Timeline {

// Plays the timeline of the director on the same object, and pauses it with the race. The timeline follows the race's time scale.
class TimelinePlayback : public engine::Component {
 public:
  ENUM_IN_CLASS(UpdateMode, None, EachFrame, EachStep, AfterFrame)
  UpdateMode updateMode = UpdateMode::None;  // when the timeline advances; None: this component does nothing
  void Declare(engine::Declaration& d) override;
  void AtEnable() override;
  void EachFrame() override;
  void EachStep() override;
  void AfterFrame() override;

 private:
  void Advance(float delta);
  engine::Ref<engine::TimelineDirector> director;
  bool hasBegun = false;
};

}  // namespace KovraEngine::Timeline
