#pragma once
#include <string>
#include "engine/core/Pointers.h"
#include "engine/core/Static.h"
#include "engine/interface/Graphics.h"
#include "toolkit/framework/AnimationDefinition.h"

class DStatsTracking;

namespace UI {

// The HUD label of one race statistic: slides in, counts up and slides out. Controlled by HUDStatisticsManager.
class HUDStatistic : public engine::RectPart {
 public:
  ENUM_IN_CLASS(State, Hidden, Visible, AnimatingIn, AnimatingOut)
  static engine::Static<bool> LeftAnchored;  // true if the column is at the left edge

  void Init(engine::Row<DStatsTracking> row);
  void SetValue(float value);
  // Distance: units, upwards. Delay: s.
  void MoveRelativeVertical(float distance, engine::Callback<> callback = nullptr, float delay = 0);
  void AnimateIn(engine::Callback<> callback);   // called when the text has arrived
  void AnimateOut(engine::Callback<> callback);  // called when the text has left
  void Reset();                                  // hides the label at once, without callbacks
  float Height() const { return rect.Height(); }
  State CurrentState() const { return state; }

  float TimeAppeared = 0;  // s of game time at the first report; 0 if the label isn't waiting to appear
  float ValueOffset = 0;   // race total minus shown value
  float CurrentValue = 0;  // shown value; until the label appears, the total at the first report

  void Declare(engine::Declaration& d) override;

 private:
  void AnchorLeft();
  void AnimateFlare();
  engine::Ref<engine::TextLabel> name;
  engine::Ref<engine::TextLabel> value;
  engine::Ref<engine::RectTransform> lensFlare;
  engine::Ref<engine::RectTransform> bg;
  engine::Ref<engine::RectTransform> lensflareLeftPosition;
  engine::Ref<engine::HorizontalLayout> textLayout;
  AnimationDefinition animationVerticalMovement;
  AnimationDefinition animationLensFlare;
  AnimationDefinition animationScaledUp;
  AnimationDefinition animationScaledDown;
  AnimationDefinition animationTextComesIn;
  AnimationDefinition animationTextGoesOut;
  State state = State::Hidden;
  float flareRestX = 0;  // local x
  engine::Ref<engine::Tween> moveTween;
  float targetY = 0;  // pixels from the lower edge
  std::string unit;
  std::string prefix;
  int decimals = 0;
};

}  // namespace UI
