#include "game/profile/DeprecatedCarsData.h"
#include "game/data/sheets/common/ServerCalls.h"
#include "game/profile/UserCaseData.h"
#include "game/profile/UserData.h"

void DeprecatedCarsData::Parse(const engine::Value& data) {
  if (!data.IsMap()) return;
  dataIsValid = true;
  deprecatedCarsList.clear();
  for (auto& [car, value] : data["cars"].AsMap()) deprecatedCarsList.push_back(car);
  if (data.Has("pendingCaseID")) pendingCaseID = data["pendingCaseID"].ToText();
  if (data.Has("refundValue")) refundValue = data["refundValue"].AsInt();
}

void DeprecatedCarsData::Claim(const delegateLoaded& callback) {
  onClaimed = callback;
  auto claimed = [self = shared_from_this()](Row<DServerCall> item, int error) { self->OnCaseClaimed(item, error); };
  Data_Common::ServerCalls().caseGetPending()->Call(engine::Value::List{pendingCaseID}, {this, claimed});
}
void DeprecatedCarsData::OnCaseClaimed(Row<DServerCall> item, int error) {
  if (!item || !item->ContainsKey("pendingCases")) {
    engine::LogError("The compensation for withdrawn cars can't be claimed: error " + std::to_string(error));
    return std::exchange(onClaimed, {})(item, error);
  }
  UserCaseData& cases = Storage::User().CaseData();
  cases.ParseNewServerCasesData(item, error);
  cases.GoToCaseRevealScreenForPendingCases();
  dataIsValid = false;
  std::exchange(onClaimed, {})(item, error);
}
