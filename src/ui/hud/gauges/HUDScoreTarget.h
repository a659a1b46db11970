#pragma once
#include <algorithm>
#include <cstdint>
#include <functional>
#include <string>
#include "engine/animation/Tween.h"
#include "engine/core/Event.h"
#include "engine/interface/Graphics.h"
#include "game/race/session/GameEvents.h"
#include "ui/hud/Redraw.h"

namespace UI {

// A value with its target or total: position 3 of 8, 12 of 20 takedowns.
struct ScoreTarget {
  int32_t Score = 0;
  int32_t Target = 0;
  bool operator==(const ScoreTarget&) const = default;

  // ---- not called by the game yet
  int32_t GetHashCode() const { return int32_t((17u * 23 + uint32_t(Score)) * 23 + uint32_t(Target)); }
};

// Shows a ScoreTarget as two numbers below a label. The value is polled from the provider, or set by the owner.
class HUDScoreTarget : public engine::Component {
 public:
  using DataValueProvider = std::function<ScoreTarget()>;
  using StringProvider = std::function<std::string(int)>;

  DataValueProvider ValueProvider;     // null if the owner sets the value
  StringProvider ValueStringProvider;  // formats each number; null: digits in groups of three, such as 12,345
  engine::Event<> ValueChanged;        // sent after the display has been updated

  void SetLabelCopy(const std::string& to) {
    if (m_LabelText) m_LabelText->SetText(to);
  }
  ScoreTarget Value() const { return mCurrentValue; }
  // For displays without a ValueProvider. SetValue also redraws an unchanged value.
  void SetValue(ScoreTarget to) { UpdateValue(to, Redraw::Always); }
  void UpdateValue(ScoreTarget value, Redraw redraw = Redraw::IfChanged);

  void UpdateImmediately();  // asks the provider; without one, nothing changes
  void Punch(float scale);

  void AtEnable() override;
  void AtDisable() override;
  void EachFrame() override;
  void AtDestruction() override;
  void Declare(engine::Declaration& d) override;

  // ---- not called by the game yet
  std::string LabelCopy() const { return m_LabelText ? m_LabelText->Text() : ""; }
  float UpdateRate() const { return m_UpdateRate; }
  void SetUpdateRate(float to) { m_UpdateRate = std::max(to, 0.f); }

 private:
  void OnGameStateChanged(const EngineStateEvent& event) {
    if (event.newState == ENGINESTATE::starting) UpdateImmediately();
  }
  ScoreTarget mCurrentValue;
  double mLastUpdate = 0;  // s of real time
  engine::Ref<engine::RectTransform> m_ValueContainer;
  engine::Ref<engine::TextLabel> m_LabelText;
  engine::Ref<engine::TextLabel> m_ScoreText;
  engine::Ref<engine::TextLabel> m_TargetText;
  float m_UpdateRate = .03f;  // s between two calls of the provider
};

}  // namespace UI
