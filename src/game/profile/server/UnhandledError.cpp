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

struct LastError {
  std::vector<engine::Callback<>> callers;  // called when the message is closed; the other members describe the last error
  const DServerCall* call = nullptr;
  std::string message;
  int id = 0;
};
engine::Static<LastError> lastError;

std::string Line(const char* label, const std::string& value) { return std::string(label) + ": " + value + "\n"; }

std::string Graphics(GLenum name) {
  const char* text = engine::Display::IsOpen() ? reinterpret_cast<const char*>(glGetString(name)) : nullptr;
  return text ? text : "none";
}

std::string Report(const DServerCall* call, const std::string& message, int error) {
  return "USER INFO\n" + Line("version", std::string("v") + Version::version) +
      Line("UserID", std::to_string(Storage::User().UserID())) + Line("Screen", UIScreenManager::CurrentScreenName()) +
      "\nERROR INFO\n" + Line("Error call", call ? call->id : "Unknown") + Line("Error message", message) +
      Line("Error ID", std::to_string(error)) + "\nDEVICE INFO\n" + Line("processor", engine::Device::ProcessorName()) +
      Line("memory", std::to_string(engine::Device::MemorySize())) + Line("graphicsName", Graphics(GL_RENDERER)) +
      Line("graphicsVendor", Graphics(GL_VENDOR)) + Line("model", engine::Device::Model());
}

void NotifyCallers() {
  for (const engine::Callback<>& caller : std::exchange(lastError.callers, {})) caller();
}

void OnErrorClosed(engine::Ref<UIPopupBase> popup) {
  auto message = popup.As<MessagePopup>();
  if (message && message->Response() == MessagePopup::MessageResponse::Other)
    QuonLog::LogError(Report(lastError.call, lastError.message, lastError.id));
  NotifyCallers();
}

// Waits for the message that is already open, which may be about the same error.
engine::Routine WaitForOtherMessage() {
  while (UIPopupManager::Instance()->GetPopupInstance(UIPopupType::Message)) co_await engine::NextFrame();
  NotifyCallers();
}

}  // namespace

void ShowUnhandledError(const DServerCall* call, int error, UnhandledErrorOptions options) {
  if (error == ErrorCode::CALL_ERROR_ID_CALL_IN_PROGRESS || error == ErrorCode::INVENTORY_DECLINED_GOLD_EXCHANGE) return;
  const std::string message = call ? call->GetServer().LastErrorMessage() : "No Info";
  if (error == ErrorCode::CALL_ERROR_ID_HTTP_RESPONSE) options.altMessage = Data_UI::MessagePopup().Network_HttpError();
  if (error == ErrorCode::DAILY_NO_DAILY_CHALLENGE) options.altMessage = Data_UI::MessagePopup().Race_RoundEnded();
  ShowUnhandledError(message, error, std::move(options));
  lastError.call = call;
}

void ShowUnhandledError(const std::string& message, int error, UnhandledErrorOptions options) {
  const engine::Ref<UIPopupManager> manager = UIPopupManager::Instance();
  if (options.callback) lastError.callers.push_back(std::move(options.callback));
  lastError.call = nullptr;
  lastError.message = message;
  lastError.id = error;
  const DMessageData* row = options.altMessage ? options.altMessage : Data_UI::MessagePopup().Error_Unhandled_Live().Get();
  const auto popup = MessagePopup::ShowMessagePopup(row, {manager.Get(), &OnErrorClosed}, {std::to_string(error), message});
  if (!popup && manager) manager->StartRoutine(WaitForOtherMessage());
}
