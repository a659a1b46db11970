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
  static engine::Static<bool> LeftAnchored;  // true if the whole column is at the left edge; set before the labels are created

  void Init(engine::Row<DStatsTracking> row);
  void SetValue(float value);
  void MoveRelativeVertical(float distance, float delay = 0);  // distance: units, upwards; delay: s
  void AnimateIn(engine::Callback<> callback);                 // callback: runs when the text has arrived
  void AnimateOut(engine::Callback<> callback);                // callback: runs when the text has left
  void Reset();                                                // hides the label at once, without callbacks
  float Height() const { return rect.Height(); }
  State CurrentState() const { return state; }
  float CurrentValue() const { return shownValue; }

  void Declare(engine::Declaration& d) override;

 private:
  void AnchorLeft();
  void AnimateFlare();
  static float TextOffset();  // how far the text slides when it appears or disappears, in units
  engine::Ref<engine::TextLabel> name;
  engine::Ref<engine::TextLabel> value;
  engine::Ref<engine::RectTransform> lensFlare;
  engine::Ref<engine::RectTransform> bg;
  engine::Ref<engine::RectTransform> lensflareLeftPosition;  // place of the flare in a column at the left edge
  engine::Ref<engine::HorizontalLayout> textLayout;
  AnimationDefinition animationVerticalMovement;  // moves the whole label when other labels appear or disappear
  AnimationDefinition animationLensFlare;         // the flare crosses the label as it appears
  AnimationDefinition animationScaledUp;          // text and background unfold
  AnimationDefinition animationScaledDown;        // the whole label folds up
  AnimationDefinition animationTextComesIn;       // the text slides sideways
  AnimationDefinition animationTextGoesOut;
  State state = State::Hidden;
  float shownValue = 0;
  float flareRestX = 0;  // local x
  engine::Ref<engine::Tween> moveTween;
  float targetY = 0;  // anchored position in units, at the end of moveTween
  std::string unit;
  std::string prefix;
  int decimals = 0;
};

}  // namespace UI
