#include "engine/storage/LogFile.h"
#include <fcntl.h>
#include <unistd.h>
#include <ctime>
#include <filesystem>
#include "engine/storage/Files.h"

namespace engine {

namespace fs = std::filesystem;

static std::string LocalTime() {
  const time_t now = std::time(nullptr);
  tm local{};
  char text[40] = "";
  if (::localtime_r(&now, &local)) std::strftime(text, sizeof text, "%F %T %z", &local);
  return text;
}

LogFile::LogFile(const std::string& title)
    : heading(title + ", started at " + LocalTime() + "\n"),
      listener(
          [this](LogLevel level, const std::string& line) {
            static constexpr const char* names[] = {"", "warning: ", "error: "};
            const std::string text = names[int(level)] + line + "\n";
            if (opened) Write(text);
            else earlyLines += text;
          },
          LogListener::OnlyListens) {}

LogFile::~LogFile() {
  opened = nullptr;
  if (file >= 0) ::close(file);
}

void LogFile::Open() {
  path = Files::DataFolder() + "/log.txt";
  crashPath = Files::DataFolder() + "/crash.txt";
  std::error_code missing;
  const bool hasCrashed = fs::equivalent(path, crashPath, missing);  // KeepForCrash gave the previous log both names
  Begin();
  Write(std::exchange(earlyLines, ""));
  opened = this;
  if (hasCrashed) LogWarning("The game crashed when it last ran. A report is in " + crashPath);
}

void LogFile::Begin() {
  std::error_code missing;
  fs::rename(path, Files::DataFolder() + "/log-previous.txt", missing);
  if (file >= 0) ::close(file);
  file = ::open(path.c_str(), O_WRONLY | O_CREAT | O_TRUNC | O_CLOEXEC, 0600);
  size = 0;
  Write(heading);
}

// Each line is written at once, as to standard error, so that none is missing after a crash.
void LogFile::Write(std::string_view text) {
  if (size > maxSize) Begin();
  if (const ssize_t written = ::write(file, text.data(), text.size()); written > 0) size += size_t(written);
}

int LogFile::KeepForCrash() {
  if (!opened || opened->file < 0) return -1;
  ::unlink(opened->crashPath.c_str());
  std::ignore = ::link(opened->path.c_str(), opened->crashPath.c_str());
  return opened->file;
}

}  // namespace engine
