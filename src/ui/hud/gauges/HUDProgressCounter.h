#pragma once
#include <algorithm>
#include <functional>
#include <optional>
#include <string>
#include "engine/interface/Graphics.h"
#include "ui/hud/HUDStrings.h"
#include "ui/hud/IHUDInitialize.h"
#include "ui/hud/Redraw.h"

namespace UI {

// The player's progress through the race in percent.
class HUDProgressCounter : public engine::Component, public IHUDInitialize {
 public:
  using ValueProviderDelegate = std::function<float()>;  // 0 to 1
  ValueProviderDelegate ValueProvider;                   // null if the owner calls UpdateValue
  void Initialize() override;
  // For races that start in the middle of the track: their start counts as 0 %. Has to be called after Initialize.
  void AddOffset() { offsetFirstValue = true; }
  void UpdateValue(float value, Redraw redraw = Redraw::IfChanged);  // value: 0 to 1
  void SetLabelCopy(const std::string& to) { m_LabelText->SetText(to); }

  void AtEnable() override { UpdateValue(GetValue(), Redraw::Always); }
  void EachFrame() override;
  void Declare(engine::Declaration& d) override;

  // ---- not called by the game yet
  std::string LabelCopy() const { return m_LabelText->Text(); }

 private:
  float GetValue() const { return ValueProvider ? std::max(ValueProvider(), 0.f) : 0; }  // 0 to 1
  // Converts percent of the track to percent of the race. Remembers the first value above 0 as the start.
  int ProcessOffset(int percent);

  std::optional<HUDStrings> mStrings;  // empty until Initialize
  double mLastUpdateTime = 0;          // s of real time
  int mCurrentValue = 0;               // percent, on display
  bool offsetFirstValue = false;       // see AddOffset
  std::optional<int> offset;           // percent of the track that count as 0 %; empty until the race has begun
  engine::Ref<engine::TextLabel> m_LabelText;
  engine::Ref<engine::TextLabel> m_ValueText;
  float m_UpdateRate = .1f;             // s between two updates
  std::string m_ValueFormat = "00\\%";  // for FormatNumber, in which a % without backslash would multiply by 100
};

}  // namespace UI
