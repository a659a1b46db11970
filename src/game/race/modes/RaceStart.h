#pragma once
#include <memory>
#include <utility>
#include "game/race/session/RaceLoader.h"
#include "toolkit/framework/MessagePopup.h"

// Starts a chosen race with a chosen car. Each check can ask the player a question, and continues with the next check afterwards.
// Then the server is asked, and the race loads. An open question keeps this object alive.
class RaceStart : public std::enable_shared_from_this<RaceStart> {
 public:
  static void Begin(Row<DRace> race, const RaceLoadOptions& loadOptions, DRace::Started onRaceStartReturned);

 private:
  RaceStart(Row<DRace> race, const RaceLoadOptions& loadOptions, DRace::Started onRaceStartReturned)
      : race(race), loadOptions(loadOptions), onRaceStartReturned(std::move(onRaceStartReturned)) {}
  engine::Ref<UI::Popups::MessagePopup> Ask(
      Row<DMessageData> question, engine::Callback<UI::Popups::MessagePopup::MessageResponse> onAnswer);
  void CheckCarDamage();
  void CheckCasesFull();
  void CheckChallengeCashCap();
  void CheckMaintenanceTime();
  void AttemptStartRace();
  static engine::Routine SettleLastRace(std::shared_ptr<RaceStart> raceStart);  // keeps raceStart alive while it waits
  void AskServer();

  const Row<DRace> race;
  const RaceLoadOptions loadOptions;
  const DRace::Started onRaceStartReturned;  // receives true once the race loads, and false if it doesn't start
};
