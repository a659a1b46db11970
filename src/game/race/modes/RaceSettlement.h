#pragma once
#include "engine/core/Routine.h"
#include "engine/core/Value.h"
#include "game/profile/server/DServerCall.h"

class DGameMode;
class DRace;

// Reports a finished race to the server in three steps, each with its own call:
//   1. the result, with its mission progress
//   2. the case won
//   3. the cash won
// The app may be closed or the connection lost in between. The device therefore stores the outstanding steps for each player and
// server, and sends them later. A new race has to wait for this, since the server knows only the last race of each device. Each
// call carries a receipt, which the server stores together with its changes, so that no step counts twice.
//   RaceSettlement.cpp        the three steps
//   RaceSettlementRetry.cpp   outstanding steps, and the server's answers
//   SettlementRecord.h        what the device stores
//   SettlementReceipt.h       what the server stores
class RaceSettlement {
 public:
  // ---- the steps of the race that has just ended
  static void SendResult(Row<DServerCall> call, engine::Value::Map results, const delegateLoaded& onAnswer);
  static bool IsResultWaiting();  // true until the server has accepted or rejected the result
  // Requests the case from the server. Returns false if none was won. position: from 1
  static bool AskForCase(DGameMode& mode, Row<DRace> race, bool firstWin, int position);
  static bool DoesRacePay();  // some modes pay everyone, the others only winners, and the training pays nobody
  // Sends the cash reward to the server. If an earlier step is outstanding, only stores the amount, and reports success at once.
  static void SendCash(int cash, const delegateLoaded& onAnswer);

  // ---- outstanding steps of an earlier race
  static void StartSettling();      // starts to send them
  static engine::Routine Settle();  // sends them and waits; may end unsettled if the server can't be reached
  static bool IsSending();          // true while a step is being sent
  static bool IsSettled();          // true if all steps are sent

  // ---- called by DServerCall for all calls; only those that report a step have a receipt. callData: the data sent to the server
  static void AddReceipt(engine::Value& callData);
  static void OnAnswer(const engine::Value& callData, int error);
};
