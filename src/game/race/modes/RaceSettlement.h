#pragma once
#include "engine/core/Routine.h"
#include "engine/core/Value.h"
#include "game/profile/server/DServerCall.h"

class DGameMode;
class DRace;

// What the server has to hear of a race from its finish on: the result with what the race did for missions, then the case and the
// cash that it won, each with a call of its own. The game may be ended in between, or the connection be lost: so the device keeps
// what is still to be told, for each player and server, and tells it later. Each counts once: with its call goes a receipt, which the
// server keeps together with what the call changes.
class RaceSettlement {
 public:
  static void SendResult(Row<DServerCall> call, engine::Value::Map results, const delegateLoaded& answer);
  static bool AskForCase(DGameMode& mode, Row<DRace> race, bool firstWin, int position);  // false: it won none
  static void SendCash(int cash, const delegateLoaded& answer);
  static bool IsResultWaiting();  // the server has neither taken nor refused it: it will hear of it again, and then it counts
  static void Complete();         // what is left of an earlier race
  static bool IsTelling();

  // A new race has to wait until all is told, as the server knows only the last one of each device.
  static bool IsSettled();
  static engine::Routine Settle();  // it may end without that, when the server can't be reached

  // ---- for server calls
  static void Sign(DServerCall& by, engine::Value& call);      // before it is sent
  static void OnAnswer(const engine::Value& call, int error);  // what was sent, and how it ended
};
