#pragma once
#include <optional>
#include <string>
#include <vector>
#include "game/meta/events/LiveEventInfo.h"
#include "toolkit/widgets/ProgressBar.h"

class ChainEventInfo;
class SeriesProgressMarker;
class SpecialEventInfo;

// The progress bar of an event: cash earned today, races won, the total of all players, or the score in a chain event.
class LiveEventProgressBar : public ProgressBar {
 public:
  // Simple: only the bar, as on cards. Complex: with markers for the prizes of a series or a chain event.
  ENUM_IN_CLASS(Style, Simple, Complex)
  void SetupEventBar(const engine::Shared<LiveEventInfo>& event, Style style);
  void SetProgress(float value) override;

  void AtDestruction() override;
  void Declare(engine::Declaration& d) override;

 private:
  void SetupSimpleEventBar(const LiveEventInfo& event);
  void SetupChainEventBar(const engine::Shared<ChainEventInfo>& chain);
  void SetupSpecialEventBar(const engine::Shared<SpecialEventInfo>& series);
  void AddPrizeMarkers(const ChainEventInfo& chain);
  void FillTo(float value, float max, bool labelIsInt = true, engine::Callback<> onFilled = {});  // animates from 0 within a second
  void ShowIcon(const std::string& sprite);
  engine::Ref<SeriesProgressMarker> AddMarker(int index, float fraction, float offsetX = 0);
  void CleanButtons();  // removes the markers

  // ---- the second bar, which lies behind the main one. Shows how much the current attempt has added when a chain event is
  // repeated: its end sticks out by this part.
  void HideBottomBar();
  void SetupBottomBar(float fraction);  // shows the bar and fills it

  engine::Ref<engine::Image> progressBarIcon;
  engine::Ref<engine::FillBar> progressFill_Bottom;
  engine::Ref<SeriesProgressMarker> seriesProgressMarkerToClone;
  engine::Ref<engine::RectTransform> seriesButtonsContainer;
  std::vector<engine::Ref<SeriesProgressMarker>> markers;
  engine::Ref<engine::Tween> bottomBarTween;
  std::optional<float> percentage;  // 0 to 100; shown instead of value and maximum
};
