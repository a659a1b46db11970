#pragma once
#include "engine/core/Pointers.h"
#include "engine/core/Static.h"
#include "engine/interface/Graphics.h"
#include "toolkit/framework/AnimationDefinition.h"

class DStatsTracking;

namespace UI {

// The label of one statistic of the race: slides in, counts, slides out. Its manager says when.
class HUDStatistic : public engine::RectPart {
 public:
  ENUM_IN_CLASS(State, Hidden, Visible, AnimatingIn, AnimatingOut)
  static engine::Static<bool> LeftAnchored;  // the column stands at the left side

  void Init(engine::Row<DStatsTracking> row);
  void SetValue(float value);
  void MoveRelativeVertical(float distance, engine::Callback<> callback, float delay);  // units, upwards; s
  void AnimateIn(engine::Callback<> callback);                                          // when the text stands
  void AnimateOut(engine::Callback<> callback);                                         // when the text is gone
  void Reset();                                                                         // gone at once, nothing reported
  float Height() const { return rect.Height(); }
  State CurrentState() const { return state; }

  float TimeAppeared = 0;  // s of game time of its first report; 0: it doesn't wait
  float ValueOffset = 0;   // between the race's total and what is shown
  float CurrentValue = 0;  // as last shown, or first reported

  void Declare(engine::Declaration& d) override;

 private:
  void AnchorLeft();
  engine::Ref<engine::TextLabel> name, value;
  engine::Ref<engine::RectTransform> lensFlare, bg, lensflareLeftPosition;
  engine::Ref<engine::HorizontalLayout> textLayout;
  AnimationDefinition animationVerticalMovement, animationLensFlare, animationScaledUp, animationScaledDown, animationTextComesIn,
      animationTextGoesOut;
  State state = State::Hidden;
  float flarePlace = 0;  // local x
  engine::Ref<engine::Tween> move;
  float moveTo = 0;  // pixels from the lower edge
  std::string unit, prefix;
  int decimals = 0;
};

}  // namespace UI
