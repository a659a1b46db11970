#pragma once
#include "game/profile/server/DServerCall.h"
#include "toolkit/framework/UIPopupBase.h"

namespace UI::Popups {

// Opens when cash is missing. The player may pay the rest in gold, and the call that the server refused is sent again; or leave to
// win some cash.
class GoldToCashPopup : public UIPopupBase {
 public:
  // recallCall: the call that the server refused. It is sent again with the same data, except that gold pays for the missing cash.
  static engine::Ref<GoldToCashPopup> OpenGoldToCashPopup(
      int missingCash, int goldCost, Row<DServerCall> recallCall, const engine::Value::Map& passedData, ClosedCallback closed);

  // ---- the outcome, once the popup has closed
  int CallError() const { return callError; }  // INVENTORY_DECLINED_GOLD_EXCHANGE, or the result of the repeated call
  Row<DServerCall> CallResults() const { return recallCall; }          // the repeated call
  const engine::Value::Map& RecallData() const { return recallData; }  // the data of the repeated call

  void OnConfirmPressed();
  void OnRacePressed();
  void OnEventsPressed();
  void OnClosePressed();
  void Declare(engine::Declaration& d) override;

 private:
  void Initialise(int missingCash, int goldCost, ClosedCallback closed);
  void OnCurrencyExchangeSuccessful(Row<DServerCall> call, int error);  // the answer to the repeated call, also after an error

  engine::Ref<engine::TextLabel> goldText;
  engine::Ref<engine::TextLabel> cashText;
  engine::Ref<engine::SceneObject> divider;
  engine::Ref<engine::SceneObject> raceContainer;  // other ways to get cash
  // The refused call, and the data with which it is repeated: gold pays for the missing cash.
  Row<DServerCall> recallCall;
  engine::Value::Map recallData;
  int callError = 0;
};

}  // namespace UI::Popups
