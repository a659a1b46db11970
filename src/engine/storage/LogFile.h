#pragma once
#include <mutex>
#include <string>
#include <string_view>
#include "engine/core/Log.h"

namespace engine {

// Stores the log of this run as log.txt in the data folder, so that players can send it to the developers. The log of the previous
// run is kept as log-previous.txt, until this run's log exceeds maxSize: then that file gets the earlier part of it. The log of the
// last run that crashed is kept as crash.txt. Errors of the disk are ignored.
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
  void BeginFile();  // renames the previous file to log-previous.txt, and creates a new file
  void Write(std::string_view text);
  static constexpr size_t maxSize = 1 << 20;       // bytes; then a new file begins
  static inline const LogFile* current = nullptr;  // the open log of this program, for KeepForCrash

  std::string heading;
  std::string path;
  std::string crashPath;
  std::mutex mutex;  // all threads log; protects the following fields
  bool isOpen = false;
  std::string earlyLines;  // logged before Open
  int file = -1;
  size_t size = 0;
  LogListener listener;
};

}  // namespace engine
