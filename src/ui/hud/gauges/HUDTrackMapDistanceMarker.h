#pragma once
#include "engine/animation/Animator.h"
#include "toolkit/widgets/DataBinderBehaviour.h"
#include "ui/hud/Redraw.h"
#include "ui/hud/gauges/HUDDistance.h"

namespace KovraEngine {
class TrackPiece;
}

namespace UI {

// The map marker of the next checkpoint, with the remaining distance.
class HUDTrackMapDistanceMarker : public DataBinderBehaviour<engine::Ref<KovraEngine::TrackPiece>> {
 public:
  engine::RectTransform& rect = engine::RectOf(*object);
  void InvertTextContainerPosition();  // moves the texts to the left of the icon

  void AtCreation() override;
  void AtEnable() override;
  void EachFrame() override {
    if (HasBoundData()) UpdateDistanceValue(GetDistanceToCheckpoint());
  }
  void Declare(engine::Declaration& d) override;

 protected:
  void OnBinding(engine::Ref<KovraEngine::TrackPiece> piece) override;

 private:
  float GetDistanceToCheckpoint() const;                                        // m of road
  void UpdateDistanceValue(float distance, Redraw redraw = Redraw::IfChanged);  // m

  HUDDistanceTexts mTexts;
  engine::Ref<engine::Animator> mAnimator;  // may be absent
  // AtCreation has run. A checkpoint may be bound earlier, while the map is inactive.
  bool mAwake = false;
  int mCurrentDistance = 0;  // m
  engine::Ref<engine::Image> m_Icon;
  engine::Ref<engine::RectTransform> m_DistanceTextContainer;
  engine::Ref<engine::TextLabel> m_DistanceMajorText;
  engine::Ref<engine::TextLabel> m_DistanceMinorText;
  engine::Ref<engine::TextLabel> m_UnitsText;
  engine::Color m_ColorStandard;
  engine::Color m_ColorRepair;  // colour of checkpoints that repair the car
};

}  // namespace UI
