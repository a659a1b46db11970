// The main() of every test program. Each test starts with a clean state: no objects, global variables at their initial values, the
// clock at 0, no stored files.
#include <gtest/gtest.h>
#include <unistd.h>
#include <algorithm>
#include <chrono>
#include <csignal>
#include <cstdlib>
#include <cstring>
#include <fstream>
#include <optional>
#include <tuple>
#include "engine/core/Core.h"
#include "engine/core/Program.h"
#include "engine/render/Display.h"
#include "engine/storage/FileAsync.h"
#include "game/race/session/UpdateOrder.h"

namespace {
struct StateReset : testing::EmptyTestEventListener {
  std::string folder = "/tmp/vexa-road-test-XXXXXX";
  StateReset() {
    if (!mkdtemp(folder.data())) {  // replaces the Xs
      std::perror("Can't create a folder for the tests");
      std::exit(1);
    }
    engine::Files::SetDataFolder(folder);
  }
  ~StateReset() override { engine::Files::Delete(folder); }
  void OnTestStart(const testing::TestInfo&) override {
    engine::Reset();
    engine::Program::arguments.clear();
    engine::Program::isQuitting = false;
    engine::Display::emulatesGpu = false;
    engine::FileAsync::Run([] {})->Wait();  // waits until the files of the last test are written
    engine::Files::Delete(folder);
    engine::Files::MakeFolder(folder);
  }
  void OnTestEnd(const testing::TestInfo&) override { engine::Reset(); }
};

std::string TimeOfDay() {
  const auto now = std::chrono::system_clock::now().time_since_epoch();
  const auto milliseconds = std::chrono::duration_cast<std::chrono::milliseconds>(now).count();
  const time_t seconds = milliseconds / 1000;
  tm clock{};
  localtime_r(&seconds, &clock);
  char text[40];
  std::snprintf(text, sizeof text, "%02d:%02d:%02d.%03d", clock.tm_hour, clock.tm_min, clock.tm_sec, int(milliseconds % 1000));
  return text;
}

// Writes the log of each test, with times, into a file beside the XML reports, which refer to it by the property "log". Lines that
// a test has collected with world::CapturedLog are missing in it.
class TestLog : public testing::EmptyTestEventListener {
 public:
  explicit TestLog(std::string folder) : folder(std::move(folder)) {}
  void OnTestStart(const testing::TestInfo& test) override {
    path = folder + "TEST-" + test.test_suite_name() + "." + test.name() + ".out";
    std::ranges::replace(path.begin() + long(folder.size()), path.end(), '/', '-');  // names of parameterised tests contain slashes
    listener.emplace(
        [this](engine::LogLevel level, const std::string& line) { Write(level, line); }, engine::LogListener::OnlyListens);
  }
  void OnTestEnd(const testing::TestInfo&) override {
    listener.reset();
    if (file.is_open()) {
      testing::Test::RecordProperty("log", path);
      file.close();
    }
  }

 private:
  void Write(engine::LogLevel level, const std::string& line) {
    static constexpr const char* names[] = {"Log       ", "Warning   ", "Error     "};
    if (!file.is_open()) file.open(path);
    file << TimeOfDay() << ' ' << names[int(level)] << ": " << line << '\n';
  }
  std::string folder, path;
  std::ofstream file;
  std::optional<engine::LogListener> listener;
};

// Prints the name of the test that crashed, which --gtest_brief doesn't show.
void PrintCrashedTest(int signal) {
  const testing::TestInfo* test = testing::UnitTest::GetInstance()->current_test_info();
  const char* const message[] = {"\nCrashed in ", test ? test->test_suite_name() : "no test", ".", test ? test->name() : "", "\n"};
  for (const char* part : message) std::ignore = write(STDERR_FILENO, part, std::strlen(part));
  raise(signal);  // ends the program, since SA_RESETHAND has restored the default action
}
void InstallCrashHandler() {
  struct sigaction handler {};
  handler.sa_handler = PrintCrashedTest;
  handler.sa_flags = int(SA_RESETHAND);
  for (const int signal : {SIGSEGV, SIGABRT, SIGBUS, SIGFPE, SIGILL}) {
    struct sigaction current {};
    const bool isUnhandled = !sigaction(signal, nullptr, &current) && current.sa_handler == SIG_DFL;
    if (isUnhandled) sigaction(signal, &handler, nullptr);  // otherwise a sanitizer reports the crash
  }
}
}  // namespace

int main(int argc, char** argv) {
  for (const char* language : {"LC_ALL", "LC_MESSAGES", "LANG"}) unsetenv(language);  // the tests read English, on any system
  SetUpdateOrder();
  testing::InitGoogleTest(&argc, argv);
  InstallCrashHandler();
  auto& listeners = testing::UnitTest::GetInstance()->listeners();
  const std::string reports = GTEST_FLAG_GET(output);  // xml:FOLDER/
  if (reports.starts_with("xml:") && reports.ends_with('/')) {
    engine::Files::MakeFolder(reports.substr(4));
    listeners.Append(new TestLog(reports.substr(4)));
  }
  listeners.Append(new StateReset);  // ends before the log, which therefore contains the clean-up
  return RUN_ALL_TESTS();
}
