#include "toolkit/framework/ErrorReport.h"
#include <epoxy/gl.h>
#include "engine/device/Device.h"
#include "engine/render/Display.h"
#include "game/boot/Version.h"
#include "game/profile/Storage.h"
#include "game/profile/UserData.h"
#include "game/profile/server/DServerCall.h"
#include "toolkit/framework/UIScreenManager.h"

namespace {

std::string Line(const char* label, const std::string& value) { return std::string(label) + ": " + value + "\n"; }

std::string Graphics(GLenum what) {
  const char* text = engine::Display::IsOpen() ? reinterpret_cast<const char*>(glGetString(what)) : nullptr;
  return text ? text : "none";
}

}  // namespace

std::string ErrorReport::Write(const DServerCall* call, const std::string& message, int error) {
  return "USER INFO\n" + Line("version", std::string("v") + Version::version) +
      Line("UserID", std::to_string(Storage::User().UserID())) + Line("Screen", UIScreenManager::CurrentScreenName()) +
      "\nERROR INFO\n" + Line("Error call", call ? call->id : "Unknown") + Line("Error message", message) +
      Line("Error ID", std::to_string(error)) + "\nDEVICE INFO\n" + Line("processor", engine::Device::ProcessorName()) +
      Line("memory", std::to_string(engine::Device::MemorySize())) + Line("graphicsName", Graphics(GL_RENDERER)) +
      Line("graphicsVendor", Graphics(GL_VENDOR)) + Line("model", engine::Device::Model());
}
