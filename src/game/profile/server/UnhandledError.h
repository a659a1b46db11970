#pragma once
#include <string>
#include "engine/core/Callback.h"

class DMessageData;
class DServerCall;

struct UnhandledErrorOptions {
  const DMessageData* altMessage = nullptr;  // null for the usual message
  engine::Callback<> callback;  // runs when the message is closed; if another message is already open, when that one is closed
};

// Informs the player of an unexpected error. The player can choose to write a report to the log, with the user, the error and the
// device. The first function ignores calls refused because the same call is still running, and declined exchanges of gold: the
// callback then never runs.
void ShowUnhandledError(const DServerCall* call, int error, UnhandledErrorOptions options = {});
void ShowUnhandledError(const std::string& message, int error, UnhandledErrorOptions options = {});
