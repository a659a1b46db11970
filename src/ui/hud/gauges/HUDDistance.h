#pragma once
#include "engine/animation/Tween.h"
#include "engine/interface/Graphics.h"
#include "game/race/session/GameEvents.h"
#include "toolkit/widgets/StringHelpers.h"
#include "ui/hud/HUDStrings.h"
#include "ui/hud/IHUDInitialize.h"
#include "ui/hud/Redraw.h"

namespace UI {

// Shows a distance in the player's unit with two labels: whole units, and hundredths with the decimal separator.
class HUDDistanceTexts {
 public:
  void Show(int meters, engine::TextLabel& wholeText, engine::TextLabel& hundredthsText) const;

 private:
  HUDStrings mStringsMajor{200, "0"};  // whole units, prepared up to 199
  // The decimals of the distance, such as ".05".
  HUDStrings mStringsMinor{100, [](int hundredths) { return StringHelpers::FormatValueCommas(hundredths / 100., 2).substr(1); }};
};

// The distance driven, in the player's unit.
class HUDDistance : public engine::Component, public IHUDInitialize {
 public:
  void Initialize() override;
  void AtEnable() override;
  void AtDisable() override;
  void Declare(engine::Declaration& d) override;

 protected:
  void UpdateValue(float distance, Redraw redraw = Redraw::IfChanged);  // distance: m
  bool mInitialized = false;                                            // the widget may be active before its first race

 private:
  void OnHudEvent(const EngineHUDEvent& event);
  HUDDistanceTexts mTexts;
  int mCurrentDistance = 0;                     // m
  engine::Ref<engine::TextLabel> m_ValueLeft;   // whole units
  engine::Ref<engine::TextLabel> m_ValueRight;  // hundredths
  engine::Ref<engine::TextLabel> m_UnitLabel;
};

// The distance of an endless race, with the number of checkpoints passed.
class HUDDistanceScore : public HUDDistance {
 public:
  void Initialize() override;
  void AtEnable() override;
  void AtDisable() override;
  void EachFrame() override { UpdateCheckpoints(GetNumCheckpointsHit()); }
  void Declare(engine::Declaration& d) override;

 private:
  static int GetNumCheckpointsHit();
  void UpdateCheckpoints(int value, Redraw redraw = Redraw::IfChanged);
  void PunchDistance();
  void PunchCheckpointCount();
  void PulseContainerSegment(engine::Color color);  // lights up the widget's segment of the header
  void OnGameStateChanged(const EngineStateEvent& event);

  int mCurrentCheckpointCount = 0;
  engine::Ref<engine::Tween> mPunchCheckpointTween;
  engine::Ref<engine::Tween> mPunchDistanceTween;
  engine::Ref<engine::TextLabel> m_CheckpointText;
  engine::Ref<engine::RectTransform> m_DistanceContainer;
  engine::Ref<engine::RectTransform> m_CheckpointContainer;
  engine::Color m_PositivePulseColor{0, 1, 0, 1};
  float m_TextPunchScale = 1.5f;  // scale to which the text jumps for a moment when its number increases
};

}  // namespace UI
