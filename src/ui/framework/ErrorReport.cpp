/*
 * Builds a plain-text report about a failed server call, with the player, the error and the device
 * on lines of the form "label: value". Device data that can't be read is replaced by a word such
 * as Unknown, so that the report is still written.
 */
#include "ui/framework/ErrorReport.h"
#include <fstream>
#include <thread>
#include <epoxy/gl.h>
#include "core/QuonLog.h"
#include "engine/render/Display.h"
#include "profile/DServerCall.h"
#include "profile/Storage.h"
#include "profile/UserData.h"
#include "ui/framework/UIScreenManager.h"

namespace {

std::string Line(const char* label, const std::string& value) { return std::string(label) + ": " + value + "\n"; }

std::string FirstValue(const char* file, std::string_view key) {       // "model name : X": "X"
  std::ifstream lines(file);
  // Skips the blanks after the colon: "MemTotal:  16384000 kB" gives "16384000 kB". If nothing
  // follows the colon, find_first_not_of returns npos, which min cuts to the line's length, so
  // that substr returns an empty text instead of throwing.
  for (std::string line; std::getline(lines, line);)
    if (line.starts_with(key)) return line.substr(std::min(line.size(), line.find_first_not_of(" \t", line.find(':') + 1)));
  return "Unknown";
}

std::string Graphics(GLenum what) {
  // glGetString needs a GL context, so it isn't called without an open display. It can also return
  // null.
  const char* text = engine::Display::IsOpen() ? reinterpret_cast<const char*>(glGetString(what)) : nullptr;
  return text ? text : "none";
}

std::string Model() {
  std::ifstream file("/sys/devices/virtual/dmi/id/product_name");
  std::string model;
  return std::getline(file, model) ? model : "Unknown";
}

}  // namespace

std::string ErrorReport::LastServerMessage() { return engine::NotBuilt("Server::LastErrorMessage"); }

std::string ErrorReport::Write(const DServerCall* call, const std::string& message, int error) {
  // atoi stops at the unit: "16384000 kB" gives 16000 MB, and "Unknown" gives 0.
  const int memory = std::atoi(FirstValue("/proc/meminfo", "MemTotal").c_str()) / 1024;          // MB
  return "USER INFO\n" + Line("version", "v1.8.01b2038") + Line("UserID", std::to_string(Storage::User().UserID())) +
         Line("Screen", UIScreenManager::CurrentScreenName()) + "\nERROR INFO\n" + Line("Error call", call ? call->id : "Unknown") +
         Line("Error message", message) + Line("Error ID", std::to_string(error)) + "\nDEVICE INFO\n" +
         Line("processor", FirstValue("/proc/cpuinfo", "model name")) + Line("memory", std::to_string(memory)) +
         Line("graphicsName", Graphics(GL_RENDERER)) + Line("graphicsVendor", Graphics(GL_VENDOR)) + Line("model", Model());
}
