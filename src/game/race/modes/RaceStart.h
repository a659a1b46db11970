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
  // Returns null, and ends the start, if another message is open.
  engine::Ref<UI::Popups::MessagePopup> Ask(
      Row<DMessageData> question, engine::Callback<UI::Popups::MessagePopup::MessageResponse> onAnswer);
  void CheckCarDamage();
  void CheckCasesFull();
  void CheckChallengeCashCap();
  void CheckMaintenanceTime();
  void AttemptStartRace();
  // Sends the result of the last race if the server hasn't confirmed it, then asks the server. Keeps raceStart alive meanwhile.
  static engine::Routine SettleLastRace(std::shared_ptr<RaceStart> raceStart);
  void AskServer();

  const Row<DRace> race;
  const RaceLoadOptions loadOptions;
  const DRace::Started onRaceStartReturned;  // receives true once the race loads, and false if it doesn't start
};
