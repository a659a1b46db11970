/*
 * Reads the compensation for withdrawn cars and exchanges its pending case for a reveal screen.
 * Claim sends the case id that Parse has stored, so Parse must come first. The answer goes to
 * OnCaseClaimed, which passes it to UserCaseData and then calls back.
 */
#include "game/profile/DeprecatedCarsData.h"
#include "game/data/sheets/common/ServerCalls.h"
#include "game/profile/UserCaseData.h"
#include "game/profile/UserData.h"
#include "game/profile/server/ErrorCode.h"

void DeprecatedCarsData::Parse(const engine::Value& data) {
  // Data that aren't a map leave the earlier values, dataIsValid included, as they were.
  if (!data.IsMap()) return;
  deprecatedCarsList.clear();
  for (auto& [carID, details] : data["cars"].AsMap()) deprecatedCarsList.push_back(carID);
  refundValue = data["refundValue"].AsInt();
  pendingCaseID = data.Has("pendingCaseID") ? data["pendingCaseID"].ToText() : "";
  dataIsValid = !pendingCaseID.empty();  // a pending case means that there is compensation to claim
}

void DeprecatedCarsData::Claim(const delegateLoaded& callback) {
  onClaimed = callback;
  // Keeps this object alive, since the garage may replace it before the server answers.
  const auto claimed = [self = shared_from_this()](Row<DServerCall> item, int error) { self->OnCaseClaimed(item, error); };
  Data_Common::ServerCalls().caseGetPending()->Call(engine::Value::List{pendingCaseID}, engine::Then(claimed));
}
void DeprecatedCarsData::OnCaseClaimed(Row<DServerCall> item, int error) {
  // The item is only read after a success. An answer without the cases then takes the same path as
  // a failed call.
  const bool isCaseMissing = error == ErrorCode::SUCCESS && !item->ContainsKey("pendingCases");
  if (isCaseMissing) error = ErrorCode::PARSE_SERVER_DATA_FAILURE;
  if (error != ErrorCode::SUCCESS) {
    engine::LogError("OnCaseClaimed - error " + std::to_string(error));
    // The member is emptied before the call, so a callback that starts another claim doesn't lose
    // its new callback. dataIsValid stays true here, so the compensation can still be claimed.
    return std::exchange(onClaimed, {})(item, error);
  }
  UserCaseData& cases = Storage::User().CaseData();
  cases.ParseNewServerCasesData(item, error);
  cases.GoToCaseRevealScreenForPendingCases();
  dataIsValid = false;
  std::exchange(onClaimed, {})(item, error);
}
