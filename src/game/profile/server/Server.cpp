#include "game/profile/server/Server.h"
#include "core/QuonLog.h"
#include "game/boot/Version.h"
#include "game/data/DCopy.h"
#include "game/data/sheets/common/ServerCalls.h"
#include "game/data/sheets/ui/MessagePopup.h"
#include "game/profile/UserSettingsData.h"
#include "game/profile/server/ErrorCode.h"
#include "game/profile/server/ServerSettings.h"
#include "game/profile/server/UnhandledError.h"
#include "game/vehicle/physics/DriftHandling.h"
#include "toolkit/framework/UIPopupManager.h"

using engine::Value;

static engine::Static<int64_t> lastSequenceNumber;
int64_t Server::NextSequenceNumber() { return ++lastSequenceNumber.value; }

void Server::Call(Row<DServerCall> row, CallRetry retry, const Value& parameters, ResponseCallback onReturn) {
  if (!CanStartCall()) {
    QuonLog::LogError("Server Call In Progress: '" + LastCall()->id + "'. Use Abort() on existing call, or wait for completion");
    return onReturn(ErrorCode::CALL_ERROR_ID_CALL_IN_PROGRESS, {});
  }
  onCallDataReturned = std::move(onReturn);
  session.Call(row, retry, parameters, [this, row](int error, const Value& payload) { OnServerCallReturned(row, error, payload); });
}

void Server::OnServerCallReturned(Row<DServerCall> row, int error, const Value& payload) {
  // After special errors (see ErrorCode), the game starts again or can't continue, and the player knows why. So the caller isn't
  // called back. A missing response is an exception: the game continues, and the caller has to know.
  const bool isHandled = ErrorCode::IsSpecialError(error) && error != ErrorCode::CALL_ERROR_ID_NORESPONSE;
  // The latency test always reports back, since other calls wait for it.
  const bool isTest = row == Data_Common::ServerCalls().sessionLatencyTest();
  if (isHandled && !row->suppressErrors && !isTest) return;

  if (error != ErrorCode::SUCCESS && !IsSilentError(error)) {
    QuonLog::LogError("Server::OnServerCallReturned Error:[" + std::to_string(error) + "] ServerCall:['" + row->id +
        "'] Message:[" + LastErrorMessage() + "]");
    // The caller shows errors of the server, since they concern what it has requested.
    const bool mustInformPlayer = ErrorCode::IsClientError(error) && !row->suppressErrors && UIPopupManager::IsInstantiated();
    if (mustInformPlayer) ShowUnhandledError(row, error);
  }
  if (const ResponseCallback callback = std::exchange(onCallDataReturned, nullptr)) callback(error, payload);
}

bool Server::AbortCall(Row<DServerCall> row) {
  if (!row) throw std::invalid_argument("call");
  if (LastCall() && LastCall() != row) return false;
  const bool hasSucceeded = LastCall() && row->CanStartCall() && row->isOk();  // the call has ended without an error
  if (hasSucceeded) return false;
  row->ClearCallback();  // the callback may still be waiting for the latency test
  AbortActiveCall();
  return true;
}

void Server::AbortActiveCall() {
  onCallDataReturned = nullptr;
  session.AbortCall();
}

Value::Map Server::ServerInitVars() {
  return {
      {"o", ServerSettings::OperatingSystemID}, {"l", DCopy::Language()},
      {"p", UserSettingsData::PushNotificationToken()},  // as stored by earlier versions; UserSettingsData sends the current one
      {"v", Version::version}, {"u", KovraEngine::DriftHandling::GetNumbers()},  // version of the cars' handling
  };
}
