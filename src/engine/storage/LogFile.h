#pragma once
#include <mutex>
#include <string>
#include <string_view>
#include "engine/core/Log.h"
#include "engine/storage/FileDescriptor.h"

namespace engine {

// Stores the log in the data folder, so that players can send it to the developers:
//   log.txt           the log of this run
//   log-previous.txt  the log of the previous run; once log.txt exceeds maxSize, the earlier part of this run's log
//   crash.txt         the log of the last run that crashed
// Errors of the disk are ignored.
class LogFile {
 public:
  explicit LogFile(const std::string& title);  // title: the file's first line, followed by the time
  LogFile(const LogFile&) = delete;
  LogFile& operator=(const LogFile&) = delete;
  ~LogFile();
  // Creates the file, and writes what was logged before. Must only be called when no other program uses the data folder.
  void Open();

  // Keeps the log as crash.txt and returns its file descriptor, or -1 if there is no log. May be called by signal handlers.
  static int KeepForCrash();

 private:
  static constexpr size_t maxSize = 1 << 20;       // bytes; then a new file begins
  static inline const LogFile* current = nullptr;  // the open log of this program, for KeepForCrash

  void BeginFile();  // renames the previous file to log-previous.txt, and creates a new file
  void Write(std::string_view text);

  const std::string heading;
  std::string path;
  std::string crashPath;

  std::mutex mutex;  // all threads log; protects the following fields
  bool isOpen = false;
  std::string earlyLines;  // logged before Open
  FileDescriptor file;
  size_t size = 0;  // bytes in the file

  LogListener listener;  // comes last, so that it is destroyed before the fields that it uses
};

}  // namespace engine
