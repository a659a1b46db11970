#pragma once
#include "game/meta/events/LiveEventInfo.h"
#include "toolkit/widgets/ProgressBar.h"

class ChainEventInfo;
class SeriesProgressMarker;
class SpecialEventInfo;

// How far the player has come in an event: cash earned today, races won, what all players together have reached. The complex
// style has its prizes along the way, and for a chain event a second bar with what the last race has added.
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
  void FillTo(float value, float max, bool labelIsInt = true, engine::Callback<> filled = {});  // from 0, in a second
  void ShowIcon(const std::string& sprite);
  void SetupBottomBar(bool visible, float share = 0);
  engine::Ref<SeriesProgressMarker> AddMarker(int index, float share, float offset = 0);
  void CleanButtons();

  engine::Ref<engine::Image> progressBarIcon;
  engine::Ref<engine::FillBar> progressFill_Bottom;
  engine::Ref<SeriesProgressMarker> seriesProgressMarkerToClone;
  engine::Ref<engine::RectTransform> seriesButtonsContainer;
  std::vector<engine::Ref<SeriesProgressMarker>> markers;
  engine::Ref<engine::Tween> bottomBarTween;
  float percentage = -1;  // shown in place of the numbers; below 0: they are
};
