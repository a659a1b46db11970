#pragma once
#include <string>

class DServerCall;

// What the log keeps of an unexpected error when the player asks for it: who, what, and on which device.
namespace ErrorReport {

std::string Write(const DServerCall* call, const std::string& message, int error);

}  // namespace ErrorReport
