// The main() of every test program.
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

// Gives each test a clean state: no objects, global variables at their initial values, the clock at 0, no stored files.
class StateReset : public testing::EmptyTestEventListener {
 public:
  StateReset() {
    if (!mkdtemp(dataFolder.data())) {  // replaces the Xs
      std::perror("Can't create a folder for the tests");
      std::exit(1);
    }
    engine::Files::SetDataFolder(dataFolder);
  }
  ~StateReset() override { engine::Files::Delete(dataFolder); }

  void OnTestStart(const testing::TestInfo&) override {
    engine::Reset();
    engine::Program::arguments.clear();
    engine::Program::isQuitting = false;
    engine::Display::emulatesGpu = false;

    engine::FileAsync::Run([] {})->Wait();  // waits until the files of the last test are written
    engine::Files::Delete(dataFolder);
    engine::Files::MakeFolder(dataFolder);
  }
  void OnTestEnd(const testing::TestInfo&) override { engine::Reset(); }  // so that its errors are in the log of this test

 private:
  std::string dataFolder = "/tmp/vexa-road-test-XXXXXX";
};

// ---- logs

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
// a test has collected with world::CapturedLog are missing in it. A test that logs nothing has no file.
class TestLog : public testing::EmptyTestEventListener {
 public:
  explicit TestLog(std::string folder) : folder(std::move(folder)) {}

  void OnTestStart(const testing::TestInfo& test) override {
    std::string name = std::string(test.test_suite_name()) + "." + test.name();
    std::ranges::replace(name, '/', '-');  // names of parameterised tests contain slashes
    path = folder + "TEST-" + name + ".out";
    const auto write = [this](engine::LogLevel level, const std::string& line) { Write(level, line); };
    listener.emplace(write, engine::LogListener::OnlyListens);
  }
  void OnTestEnd(const testing::TestInfo&) override {
    listener.reset();
    if (!file.is_open()) return;
    testing::Test::RecordProperty("log", path);
    file.close();
  }

 private:
  void Write(engine::LogLevel level, const std::string& line) {
    static constexpr const char* levelNames[] = {"Log       ", "Warning   ", "Error     "};
    if (!file.is_open()) file.open(path);
    file << TimeOfDay() << ' ' << levelNames[int(level)] << ": " << line << '\n';
  }

  std::string folder;  // ends with "/"
  std::string path;    // of the current test's file
  std::ofstream file;
  std::optional<engine::LogListener> listener;
};

// Returns the folder of the XML reports, which ends with "/", if the command line contains --gtest_output=xml:FOLDER/. Otherwise
// returns "".
std::string ReportFolder() {
  const std::string output = GTEST_FLAG_GET(output);
  const std::string prefix = "xml:";
  const bool isFolder = output.starts_with(prefix) && output.ends_with('/');
  return isFolder ? output.substr(prefix.size()) : "";
}

// ---- crashes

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
    const bool hasDefaultAction = !sigaction(signal, nullptr, &current) && current.sa_handler == SIG_DFL;
    if (hasDefaultAction) sigaction(signal, &handler, nullptr);  // otherwise a sanitizer reports the crash
  }
}

}  // namespace

int main(int argc, char** argv) {
  for (const char* language : {"LC_ALL", "LC_MESSAGES", "LANG"}) unsetenv(language);  // the tests read English, on any system
  SetUpdateOrder();
  testing::InitGoogleTest(&argc, argv);
  InstallCrashHandler();

  // GoogleTest calls OnTestStart in the order of this list, and OnTestEnd in the reverse order. So the log contains the clean-up.
  testing::TestEventListeners& listeners = testing::UnitTest::GetInstance()->listeners();
  if (const std::string folder = ReportFolder(); !folder.empty()) {
    engine::Files::MakeFolder(folder);
    listeners.Append(new TestLog(folder));
  }
  listeners.Append(new StateReset);
  return RUN_ALL_TESTS();
}
