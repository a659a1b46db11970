#include "engine/device/CrashReporter.h"
#include <execinfo.h>
#include <ucontext.h>
#include <unistd.h>
#include <atomic>
#include <charconv>
#include <csignal>
#include <ctime>
#include <exception>
#include "engine/core/Frame.h"
#include "engine/storage/LogFile.h"

namespace engine {

static const time_t startTime = std::time(nullptr);

// After a call through an invalid pointer, the processor is at an address without code, where reading the stack would crash again.
// Sets it back to the caller.
static void LeaveInvalidCall([[maybe_unused]] const siginfo_t& cause, [[maybe_unused]] mcontext_t& processor) {
#if defined(__x86_64__)
  auto& registers = processor.gregs;
  if (registers[REG_RIP] != reinterpret_cast<greg_t>(cause.si_addr)) return;
  registers[REG_RIP] = *reinterpret_cast<const greg_t*>(registers[REG_RSP]);
  registers[REG_RSP] += sizeof(greg_t);
#elif defined(__aarch64__)
  if (processor.pc == reinterpret_cast<uintptr_t>(cause.si_addr)) processor.pc = processor.regs[30];  // the return address
#endif
}

static void WriteReport(int signal) {
  char seconds[20] = "";  // filled with zeros, since to_chars adds none at the end
  std::to_chars(seconds, std::end(seconds) - 1, std::time(nullptr) - startTime);
  const char* const line[] = {"crashed with SIG", ::sigabbrev_np(signal), " after ", seconds, " s\n"};

  const int files[] = {LogFile::KeepForCrash(), STDERR_FILENO};  // also to the terminal, since the disk may be full
  for (const int file : files)
    for (const char* part : line) std::ignore = ::write(file, part, std::strlen(part));

  void* calls[100];
  const int callCount = ::backtrace(calls, int(std::size(calls)));  // comes last, since it crashes if the stack is damaged
  for (const int file : files) ::backtrace_symbols_fd(calls, callCount, file);
}

// Handles the signal of a crash, so it only calls functions that are safe in signal handlers. The first crash is reported. If
// another thread crashes meanwhile, it waits until the first one ends the program. If writing the report crashes, the program ends
// at once.
static void ReportCrash(int signal, siginfo_t* cause, void* context) {
  static std::atomic<pid_t> reportingThread;  // 0 before the first crash
  pid_t reporter = 0;                         // receives the value of reportingThread unless that was 0
  const bool isFirstCrash = reportingThread.compare_exchange_strong(reporter, ::gettid());
  const bool isOtherThreadReporting = !isFirstCrash && reporter != ::gettid();
  while (isOtherThreadReporting) ::pause();
  if (isFirstCrash) {
    ::alarm(10);  // ends the program if the report gets stuck
    if (signal == SIGSEGV) LeaveInvalidCall(*cause, static_cast<ucontext_t*>(context)->uc_mcontext);
    WriteReport(signal);
  }
  std::signal(signal, SIG_DFL);
  ::raise(signal);
}

static void LogException() {
  if (std::current_exception()) ReportException(nullptr);
  std::abort();
}

void CrashReporter::Install() {
  void* call;
  ::backtrace(&call, 1);  // the first call loads a library, which a signal handler mustn't do

  // The handler needs a stack of its own, since the crash may be an overflow of the normal stack. Only the main thread gets such a
  // stack: stack overflows of other threads aren't reported.
  static char handlerStack[1 << 16];
  const stack_t stack{.ss_sp = handlerStack, .ss_flags = 0, .ss_size = sizeof handlerStack};
  ::sigaltstack(&stack, nullptr);

  using SignalAction = struct sigaction;
  SignalAction installed{};
  SignalAction report{};
  report.sa_sigaction = ReportCrash;
  report.sa_flags = SA_ONSTACK | SA_SIGINFO;
  for (const int signal : {SIGSEGV, SIGABRT, SIGBUS, SIGFPE, SIGILL}) {
    ::sigaction(signal, nullptr, &installed);
    const bool isUnhandled = installed.sa_handler == SIG_DFL;  // otherwise a sanitizer or a test reports the crash
    if (isUnhandled) ::sigaction(signal, &report, nullptr);
  }
  std::set_terminate(LogException);
}

}  // namespace engine
