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
  // Simple: only the bar, as on cards. Complex: with markers for the prizes; only for series and chain events.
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
  // Fills the bar from 0 within a second. labelIsInt: the label shows no decimals
  void FillTo(float value, float max, bool labelIsInt = true, engine::Callback<> onFilled = {});
  void ShowIcon(const std::string& sprite);
  // fraction: of the bar's length; offsetX: units
  engine::Ref<SeriesProgressMarker> AddMarker(int index, float fraction, float offsetX = 0);
  void CleanButtons();  // removes the markers

  // ---- the second bar, which lies behind the main one. When a chain event about distance is repeated, the main bar shows the
  // score before this attempt, and the second bar the score including this attempt: the visible part of the second bar is the gain.
  void HideBottomBar();
  void SetupBottomBar(float fraction);  // shows the bar and fills it

  engine::Ref<engine::Image> progressBarIcon;
  engine::Ref<engine::FillBar> progressFill_Bottom;
  engine::Ref<SeriesProgressMarker> seriesProgressMarkerToClone;
  engine::Ref<engine::RectTransform> seriesButtonsContainer;  // contains the markers
  std::vector<engine::Ref<SeriesProgressMarker>> markers;
  engine::Ref<engine::Tween> bottomBarTween;
  std::optional<float> percentage;  // 0 to 100, the label of a community event; the label of others shows value and maximum
};
