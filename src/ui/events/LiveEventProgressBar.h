#pragma once
#include <optional>
#include <string>
#include <vector>
#include "game/meta/events/LiveEventInfo.h"
#include "toolkit/widgets/ProgressBar.h"

class ChainEventInfo;
class ChallengeInfo;
class CommunityEventInfo;
class SeriesProgressMarker;
class SpecialEventInfo;

// The progress bar of an event: cash earned today, races won, the total of all players, or the score in a chain event.
class LiveEventProgressBar : public ProgressBar {
 public:
  // Simple: only the bar, as on cards. Complex: with markers for the prizes; only for series and chain events.
  ENUM_IN_CLASS(Style, Simple, Complex)
  void SetupEventBar(const engine::Shared<LiveEventInfo>& event, Style style);
  void SetProgress(float value) override;
  void Declare(engine::Declaration& d) override;

 private:
  // ---- what the bar shows
  void SetupSimpleEventBar(const LiveEventInfo& event);  // calls one of the next three
  void ShowEarnedCash(const ChallengeInfo& challenge);
  void ShowCompletedRaces(const SpecialEventInfo& series);
  void ShowTotalOfAllPlayers(const CommunityEventInfo& community);
  void SetupSpecialEventBar(const SpecialEventInfo& series);
  void SetupChainEventBar(const ChainEventInfo& chain);

  // ---- the bar. These functions fill it from 0 within a second.
  void FillTo(float value, float max, engine::Callback<> onFilled = {});
  void FillToDistance(float meters, float maxMeters);  // the label shows the player's unit, with decimals
  void FillFromStart(float value, engine::Callback<> onFilled = {});
  void ShowIcon(const std::string& sprite);

  engine::Ref<engine::Image> progressBarIcon;
  std::optional<float> percentage;  // 0 to 100, the label of a community event; the label of others shows value and maximum

  // ---- a second, thinner bar below the main one
  void HideBottomBar();
  void SetupBottomBar(float fraction);  // shows the bar and fills it
  engine::Ref<engine::FillBar> progressFill_Bottom;

  // ---- markers for the prizes
  void CleanButtons();  // removes the markers
  void AddPrizeMarkers(const ChainEventInfo& chain);
  // fraction: of the bar's length; offsetX: units
  engine::Ref<SeriesProgressMarker> AddMarker(float fraction, float offsetX = 0);
  engine::Ref<SeriesProgressMarker> seriesProgressMarkerToClone;
  engine::Ref<engine::RectTransform> seriesButtonsContainer;  // contains the markers
  std::vector<engine::Ref<SeriesProgressMarker>> markers;
};
