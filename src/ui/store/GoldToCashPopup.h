#pragma once
#include "game/profile/server/DServerCall.h"
#include "toolkit/framework/UIPopupBase.h"

namespace UI::Popups {

// Cash is short: the player may pay the rest in gold, and the call that the server refused is sent again with it; or goes to win
// some. Whoever opened it reads the outcome when it has closed.
class GoldToCashPopup : public UIPopupBase {
 public:
  // The call is sent again with what it was sent with, only that the gold pays for the missing cash.
  static engine::Ref<GoldToCashPopup> OpenGoldToCashPopup(
      int missingCash, int goldCost, Row<DServerCall> recallCall, const engine::Value::Map& passedData, ClosedCallback closed);
  Row<DServerCall> CallResults() const { return recallCall; }
  int CallError() const { return callError; }                          // declined, or what became of the call
  const engine::Value::Map& RecallData() const { return recallData; }  // what it was sent with then

  void OnConfirmPressed();
  void OnRacePressed();
  void OnEventsPressed();
  void OnClosePressed();
  void Declare(engine::Declaration& d) override;

 private:
  void Initialise(int missingCash, int goldCost, ClosedCallback closed);
  void OnCurrencyExchangeSuccessful(Row<DServerCall> call, int error);

  engine::Ref<engine::TextLabel> goldText, cashText;
  engine::Ref<engine::SceneObject> divider, raceContainer;  // the other ways to cash
  Row<DServerCall> recallCall;
  engine::Value::Map recallData;
  int callError = 0;
};

}  // namespace UI::Popups
