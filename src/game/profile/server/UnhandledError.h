#pragma once
#include <string>
#include "engine/core/Callback.h"

class DMessageData;
class DServerCall;

struct UnhandledErrorOptions {
  const DMessageData* altMessage = nullptr;  // null for the usual message
  engine::Callback<> callback;               // runs when the message, or another one that was already open, is closed
};

// These functions inform the player of an unexpected error. If the message has a third button, it writes a report to the log, with
// the user, the error and the device. The usual message doesn't have one.

// For errors of a server call, which may be null if the call couldn't start. Ignores calls that were refused because the same call
// is still running, and declined exchanges of gold: the callback then never runs.
void ShowUnhandledError(const DServerCall* call, int error, UnhandledErrorOptions options = {});
// For other errors. message: text for the log and the report.
void ShowUnhandledError(const std::string& message, int error, UnhandledErrorOptions options = {});
