#include "engine/device/CrashReporter.h"
#include <execinfo.h>
#include <unistd.h>
#include <charconv>
#include <csignal>
#include <ctime>
#include <exception>
#include "engine/core/Frame.h"
#include "engine/storage/LogFile.h"

namespace engine {

static const time_t startTime = std::time(nullptr);

// Only calls functions that are safe in signal handlers.
static void ReportCrash(int signal) {
  const int file = LogFile::KeepForCrash();
  char seconds[20] = "";
  std::to_chars(seconds, std::end(seconds) - 1, std::time(nullptr) - startTime);
  const char* const line[] = {"crashed with SIG", ::sigabbrev_np(signal), " after ", seconds, " s\n"};
  for (const char* part : line) std::ignore = ::write(file, part, std::strlen(part));
  void* calls[100];
  ::backtrace_symbols_fd(calls, ::backtrace(calls, int(std::size(calls))), file);
  ::raise(signal);  // ends the program, since SA_RESETHAND has restored the default action
}

static void LogException() {
  if (std::current_exception()) ReportException(nullptr);
  std::abort();
}

void CrashReporter::Install() {
  void* call;
  ::backtrace(&call, 1);              // the first call loads a library, which a signal handler mustn't do
  static char handlerStack[1 << 16];  // the main thread's own may have overflowed
  const stack_t stack{.ss_sp = handlerStack, .ss_flags = 0, .ss_size = sizeof handlerStack};
  ::sigaltstack(&stack, nullptr);
  struct sigaction now, report{};
  report.sa_handler = ReportCrash;
  report.sa_flags = int(SA_RESETHAND) | SA_ONSTACK;
  for (const int signal : {SIGSEGV, SIGABRT, SIGBUS, SIGFPE, SIGILL})
    if (!::sigaction(signal, nullptr, &now) && now.sa_handler == SIG_DFL)  // otherwise a sanitizer or test reports it
      ::sigaction(signal, &report, nullptr);
  std::set_terminate(LogException);
}

}  // namespace engine
