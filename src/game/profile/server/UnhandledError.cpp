#include "game/profile/server/UnhandledError.h"
#include "core/QuonLog.h"
#include "engine/core/Routine.h"
#include "engine/core/Static.h"
#include "engine/device/Device.h"
#include "engine/render/Display.h"
#include "game/boot/Version.h"
#include "game/data/sheets/ui/MessagePopup.h"
#include "game/profile/Storage.h"
#include "game/profile/UserData.h"
#include "game/profile/server/DServerCall.h"
#include "game/profile/server/ErrorCode.h"
#include "game/profile/server/Server.h"
#include "toolkit/framework/MessagePopup.h"
#include "toolkit/framework/UIPopupManager.h"
#include "toolkit/framework/UIScreenManager.h"

using UI::Popups::MessagePopup;

namespace {

struct ErrorReport {
  const DServerCall* call = nullptr;  // null: the error doesn't result from a call
  std::string message;
  int id = 0;
};

engine::Static<ErrorReport> shownError;  // the error of the open message
// The callers of all errors since the message was opened. They are called back when it is closed.
engine::Static<std::vector<engine::Callback<>>> waitingCallers;

std::string AsText(const ErrorReport& error) {
  using engine::Device, engine::Display;
  std::string text;
  const auto addLine = [&](const char* label, const std::string& value) { text += std::string(label) + ": " + value + "\n"; };
  text += "USER INFO\n";
  addLine("version", std::string("v") + Version::version);
  addLine("UserID", std::to_string(Storage::User().UserID()));
  addLine("Screen", UIScreenManager::CurrentScreenName());
  text += "\nERROR INFO\n";
  addLine("Error call", error.call ? error.call->id : "Unknown");
  addLine("Error message", error.message);
  addLine("Error ID", std::to_string(error.id));
  text += "\nDEVICE INFO\n";
  addLine("processor", Device::ProcessorName());
  addLine("memory", std::to_string(Device::MemorySize()));
  addLine("graphicsName", Display::GraphicsCard());
  addLine("graphicsVendor", Display::GraphicsVendor());
  addLine("model", Device::Model());
  return text;
}

void NotifyCallers() {
  std::vector<engine::Callback<>> callers;
  callers.swap(waitingCallers);  // emptied first, since a caller may cause another error
  for (const engine::Callback<>& caller : callers) caller();
}

void OnErrorClosed(engine::Ref<UIPopupBase> popup) {
  const auto message = popup.As<MessagePopup>();
  const bool isReportButtonPressed = message && message->Response() == MessagePopup::MessageResponse::Other;
  if (isReportButtonPressed) QuonLog::LogError(AsText(shownError));
  NotifyCallers();
}

engine::Routine WaitForOtherMessage() {
  while (UIPopupManager::Instance()->GetPopupInstance(UIPopupType::Message)) co_await engine::NextFrame();
  NotifyCallers();
}

// If another message is open, this error isn't shown, and its caller is called back when the other message is closed.
void Show(ErrorReport error, UnhandledErrorOptions options) {
  if (options.callback) waitingCallers.push_back(std::move(options.callback));
  const Row<DMessageData> usualMessage = Data_UI::MessagePopup().Error_Unhandled_Live();
  const Row<DMessageData> message = options.altMessage ? options.altMessage : usualMessage;
  const std::vector<std::string> parameters{std::to_string(error.id), error.message};

  const engine::Ref<UIPopupManager> manager = UIPopupManager::Instance();  // null while the game is shutting down
  const auto popup = MessagePopup::ShowMessagePopup(message, {manager.Get(), &OnErrorClosed}, parameters);
  if (popup) shownError = std::move(error);
  else if (manager) manager->StartRoutine(WaitForOtherMessage());
}

}  // namespace

void ShowUnhandledError(const DServerCall* call, int error, UnhandledErrorOptions options) {
  if (error == ErrorCode::CALL_ERROR_ID_CALL_IN_PROGRESS || error == ErrorCode::INVENTORY_DECLINED_GOLD_EXCHANGE) return;
  // These errors have messages of their own, which are more specific than the caller's.
  if (error == ErrorCode::CALL_ERROR_ID_HTTP_RESPONSE) options.altMessage = Data_UI::MessagePopup().Network_HttpError();
  if (error == ErrorCode::DAILY_NO_DAILY_CHALLENGE) options.altMessage = Data_UI::MessagePopup().Race_RoundEnded();
  const std::string message = call ? call->GetServer().LastErrorMessage() : "No Info";
  Show({.call = call, .message = message, .id = error}, std::move(options));
}

void ShowUnhandledError(const std::string& message, int error, UnhandledErrorOptions options) {
  Show({.message = message, .id = error}, std::move(options));
}
