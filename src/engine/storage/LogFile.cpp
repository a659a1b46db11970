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
            const std::string text = LogPrefix(level) + line + "\n";
            const std::lock_guard lock(mutex);
            if (isOpen) Write(text);
            else earlyLines += text;
          },
          LogListener::OnlyListens) {}

LogFile::~LogFile() { current = nullptr; }

void LogFile::Open() {
  path = Files::DataFolder() + "/log.txt";
  crashPath = Files::DataFolder() + "/crash.txt";
  std::error_code ignored;  // there may be no earlier log
  // After a crash, log.txt and crash.txt are the same file, since KeepForCrash has created a hard link.
  const bool hasCrashed = fs::equivalent(path, crashPath, ignored);
  {
    const std::lock_guard lock(mutex);
    BeginFile();
    Write(std::exchange(earlyLines, ""));
    isOpen = true;
  }
  current = this;
  if (hasCrashed) LogWarning("The game crashed when it last ran. A report is in " + crashPath);
}

void LogFile::BeginFile() {
  std::error_code ignored;  // there may be no earlier log
  fs::rename(path, Files::DataFolder() + "/log-previous.txt", ignored);
  file = FileDescriptor(::open(path.c_str(), O_WRONLY | O_CREAT | O_TRUNC | O_CLOEXEC, 0600));
  size = 0;
  Write(heading);
}

// Each line is written at once, as to standard error, so that none is missing after a crash.
void LogFile::Write(std::string_view text) {
  if (size > maxSize) BeginFile();
  const ssize_t written = ::write(file.Number(), text.data(), text.size());
  if (written > 0) size += size_t(written);
}

// Gives the file a second name. What is written later, such as the stack, is in both.
int LogFile::KeepForCrash() {
  if (!current || !current->file.IsOpen()) return -1;
  ::unlink(current->crashPath.c_str());
  std::ignore = ::link(current->path.c_str(), current->crashPath.c_str());
  return current->file.Number();
}

}  // namespace engine
