#pragma once
#include <memory>
#include <utility>
#include "game/race/session/RaceLoader.h"
#include "toolkit/framework/MessagePopup.h"

// Starts a chosen race with a chosen car. Each check can ask the player a question, and continues with the next check afterwards.
// Then the server is asked, and the race loads. Open questions and server calls keep this object alive.
class RaceStart : public std::enable_shared_from_this<RaceStart> {
 public:
  // onRaceStartReturned: receives true once the race loads, and false if it doesn't start
  static void Begin(Row<DRace> race, const RaceLoadOptions& loadOptions, DRace::Started onRaceStartReturned);

 private:
  RaceStart(Row<DRace> race, const RaceLoadOptions& loadOptions, DRace::Started onRaceStartReturned)
      : race(race), loadOptions(loadOptions), onRaceStartReturned(std::move(onRaceStartReturned)) {}

  // ---- the checks, in their order. Each calls the next one.
  void CheckCarDamage();
  void CheckCasesFull();
  void CheckChallengeCashCap();
  void CheckMaintenanceTime();
  // Shows a question. If another message is open, returns null and ends the start.
  engine::Ref<UI::Popups::MessagePopup> Ask(
      Row<DMessageData> question, engine::Callback<UI::Popups::MessagePopup::MessageResponse> onAnswer);

  // ---- the start
  void AttemptStartRace();
  // Sends the result of the last race if the server hasn't confirmed it, then calls AskServer.
  static engine::Routine SettleLastRace(std::shared_ptr<RaceStart> self);
  void AskServer();
  void OnServerAnswered(Row<DServerCall> call, int error);

  const Row<DRace> race;
  const RaceLoadOptions loadOptions;
  const DRace::Started onRaceStartReturned;
};
