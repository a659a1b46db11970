#pragma once
#include <optional>
#include <string>
#include <vector>
#include "game/meta/events/LiveEventInfo.h"
#include "toolkit/widgets/ProgressBar.h"

class ChainEventInfo;
class SeriesProgressMarker;
class SpecialEventInfo;

// The progress bar of an event: cash earned today, races won, or the total of all players. The complex style adds prize markers,
// and for chain events a second bar that includes the current attempt.
class LiveEventProgressBar : public ProgressBar {
 public:
  ENUM_IN_CLASS(Style, Simple, Complex)
  void SetupEventBar(const engine::Shared<LiveEventInfo>& event, Style style);
  void SetProgress(float value) override;

  void AtDestruction() override;
  void Declare(engine::Declaration& d) override;

 private:
  void SetupSimpleEventBar(const LiveEventInfo& event);
  void SetupChainEventBar(const engine::Shared<ChainEventInfo>& chain);
  void SetupSpecialEventBar(const engine::Shared<SpecialEventInfo>& series);
  void AddPrizeMarkers(const ChainEventInfo& chain, bool isDistance);
  void FillTo(float value, float max, bool labelIsInt = true, engine::Callback<> onFilled = {});  // animates from 0 within a second
  void ShowIcon(const std::string& sprite);
  void HideBottomBar();
  void SetupBottomBar(float fraction);  // shows the bar and fills it
  engine::Ref<SeriesProgressMarker> AddMarker(int index, float fraction, float offsetX = 0);
  void CleanButtons();

  engine::Ref<engine::Image> progressBarIcon;
  engine::Ref<engine::FillBar> progressFill_Bottom;
  engine::Ref<SeriesProgressMarker> seriesProgressMarkerToClone;
  engine::Ref<engine::RectTransform> seriesButtonsContainer;
  std::vector<engine::Ref<SeriesProgressMarker>> markers;
  engine::Ref<engine::Tween> bottomBarTween;
  std::optional<float> percentage;  // shown instead of the numbers
};
