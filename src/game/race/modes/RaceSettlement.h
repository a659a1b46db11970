#pragma once
#include "engine/core/Routine.h"
#include "engine/core/Value.h"
#include "game/profile/server/DServerCall.h"

class DGameMode;
class DRace;

// Reports a finished race to the server in three steps, each with its own call: the result with its mission progress, the case won,
// and the cash won. Since the app may be closed or the connection lost in between, the device stores the outstanding steps for each
// player and server, and sends them later. Each call carries a receipt, which the server stores together with its changes, so that
// no step counts twice.
class RaceSettlement {
 public:
  static void SendResult(Row<DServerCall> call, engine::Value::Map results, const delegateLoaded& onAnswer);
  static bool AskForCase(DGameMode& mode, Row<DRace> race, bool firstWin, int position);  // returns false if no case was won
  static void SendCash(int cash, const delegateLoaded& onAnswer);
  // Returns true until the server accepts or rejects the result. A waiting result is sent again, and then counts.
  static bool IsResultWaiting();
  static void Complete();  // sends the outstanding steps of an earlier race
  static bool IsSending();

  // Returns true if all steps are sent. A new race must wait for this, since the server knows only the last race of each device.
  static bool IsSettled();
  static engine::Routine Settle();  // may end unsettled if the server can't be reached

  // ---- called by DServerCall
  static void AddReceipt(DServerCall& serverCall, engine::Value& call);  // adds the receipt before the call is sent
  static void OnAnswer(const engine::Value& call, int error);            // the data sent, and the result of the call
};
