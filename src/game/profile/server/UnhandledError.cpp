#include "game/profile/server/UnhandledError.h"
#include <epoxy/gl.h>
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

struct UnhandledError {
  const DServerCall* call = nullptr;  // null: the error doesn't result from a call
  std::string message;
  int id = 0;
};
engine::Static<UnhandledError> lastError;                        // which the player can report
engine::Static<std::vector<engine::Callback<>>> waitingCallers;  // called when the message is closed

std::string Line(const char* label, const std::string& value) { return std::string(label) + ": " + value + "\n"; }

std::string Graphics(GLenum name) {
  const char* text = engine::Display::IsOpen() ? reinterpret_cast<const char*>(glGetString(name)) : nullptr;
  return text ? text : "none";
}

std::string Report(const UnhandledError& error) {
  return "USER INFO\n" + Line("version", std::string("v") + Version::version) +
      Line("UserID", std::to_string(Storage::User().UserID())) + Line("Screen", UIScreenManager::CurrentScreenName()) +
      "\nERROR INFO\n" + Line("Error call", error.call ? error.call->id : "Unknown") + Line("Error message", error.message) +
      Line("Error ID", std::to_string(error.id)) + "\nDEVICE INFO\n" + Line("processor", engine::Device::ProcessorName()) +
      Line("memory", std::to_string(engine::Device::MemorySize())) + Line("graphicsName", Graphics(GL_RENDERER)) +
      Line("graphicsVendor", Graphics(GL_VENDOR)) + Line("model", engine::Device::Model());
}

void NotifyCallers() {
  std::vector<engine::Callback<>> callers;
  callers.swap(waitingCallers);  // emptied first, since a caller may cause another error
  for (const engine::Callback<>& caller : callers) caller();
}

void OnErrorClosed(engine::Ref<UIPopupBase> popup) {
  auto message = popup.As<MessagePopup>();
  const bool mustReport = message && message->Response() == MessagePopup::MessageResponse::Other;  // the button "report"
  if (mustReport) QuonLog::LogError(Report(lastError));
  NotifyCallers();
}

// Waits for the message that is already open, which may be about the same error.
engine::Routine WaitForOtherMessage() {
  while (UIPopupManager::Instance()->GetPopupInstance(UIPopupType::Message)) co_await engine::NextFrame();
  NotifyCallers();
}

void Show(UnhandledError error, UnhandledErrorOptions options) {
  if (options.callback) waitingCallers.push_back(std::move(options.callback));
  const DMessageData* message = options.altMessage ? options.altMessage : Data_UI::MessagePopup().Error_Unhandled_Live().Get();
  const std::vector<std::string> parameters{std::to_string(error.id), error.message};
  lastError = std::move(error);
  const engine::Ref<UIPopupManager> manager = UIPopupManager::Instance();  // null while the game is shutting down
  const auto popup = MessagePopup::ShowMessagePopup(message, {manager.Get(), &OnErrorClosed}, parameters);
  if (!popup && manager) manager->StartRoutine(WaitForOtherMessage());
}

}  // namespace

void ShowUnhandledError(const DServerCall* call, int error, UnhandledErrorOptions options) {
  if (error == ErrorCode::CALL_ERROR_ID_CALL_IN_PROGRESS || error == ErrorCode::INVENTORY_DECLINED_GOLD_EXCHANGE) return;
  // For these errors there is a message that says more than the caller's.
  if (error == ErrorCode::CALL_ERROR_ID_HTTP_RESPONSE) options.altMessage = Data_UI::MessagePopup().Network_HttpError();
  if (error == ErrorCode::DAILY_NO_DAILY_CHALLENGE) options.altMessage = Data_UI::MessagePopup().Race_RoundEnded();
  Show({call, call ? call->GetServer().LastErrorMessage() : "No Info", error}, std::move(options));
}

void ShowUnhandledError(const std::string& message, int error, UnhandledErrorOptions options) {
  Show({nullptr, message, error}, std::move(options));
}
