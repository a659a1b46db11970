/*
 * Keeps a text on disk together with the one before it. The constructor locks a hidden neighbour
 * of the file, then deletes leftover temporary files. Write moves the file to its .last name
 * before the new text takes its place; Read tries both in that order and puts damaged ones aside.
 */
#include "engine/storage/KeptFile.h"
#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>
#include <chrono>
#include <filesystem>
#include <thread>
#include "engine/core/Log.h"
#include "engine/storage/Files.h"

namespace engine {

namespace fs = std::filesystem;

static std::string WithEnding(const std::string& path, const char* ending) { return path + ending; }
static std::string HiddenFile(const std::string& path, const char* ending) {
  return (fs::path(path).parent_path() / ("." + fs::path(path).filename().string() + ending)).string();
}

// Waits for up to 3 s, since a program that has just ended may still be writing.
static bool IsLockedElsewhere(int file) {
  for (int tries = 0; ::flock(file, LOCK_EX | LOCK_NB); ++tries) {
    if (errno != EWOULDBLOCK) return false;  // this file system has no locks
    // By now, 30 pauses of 100 ms have passed: 3 s.
    if (tries == 30) return true;
    std::this_thread::sleep_for(std::chrono::milliseconds(100));
  }
  return false;
}

KeptFile::KeptFile(const std::string& path) : path(path) {
  const fs::path folder = fs::path(path).parent_path();
  Files::MakeFolder(folder);
  const int file = ::open(HiddenFile(path, ".lock").c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0600);
  if (file < 0) return;  // the folder isn't writable: Write reports it
  lock = std::shared_ptr<const int>(new int(file), [](const int* open) {
    ::close(*open);
    delete open;
  });
  if (IsLockedElsewhere(file)) throw std::runtime_error("Another game uses " + path + ". It has to end first.");
  std::error_code error;
  for (auto& other : fs::directory_iterator(folder, error)) {  // removes temporary files of programs that were killed while writing
    const std::string name = other.path().string();
    // The lock file begins the same way but must stay: otherwise another program would create and
    // lock a new one.
    if (name.starts_with(HiddenFile(path, ".")) && name != HiddenFile(path, ".lock")) fs::remove(other.path(), error);
  }
}

std::string KeptFile::PutAside(const std::string& path, const std::string& ending) {
  std::string aside = path + ending;
  for (int number = 2; Files::Exists(aside) && number < 10; ++number) aside = path + ending + std::to_string(number);
  std::error_code error;
  fs::rename(path, aside, error);
  return aside;
}

KeptFile::Found KeptFile::Read(const std::function<void(const std::string& text)>& take) const {
  for (const std::string& one : {path, WithEnding(path, ".last")}) {
    if (!Files::Exists(one)) continue;
    try {
      // If this throws, `take` may run again with the .last text, so it mustn't keep anything from
      // the failed call.
      take(Files::ReadAllText(one));
      if (one == path) return Found::Last;
      LogWarning(path + " is lost; what it held before its last change stands in for it");
      return Found::Earlier;
    } catch (const std::exception& e) {
      // Renaming also keeps the next Write from moving the damaged text over the .last file.
      LogError(one + " is damaged (" + e.what() + "); it is kept as " + PutAside(one, ".damaged"));
    }
  }
  return Found::Nothing;
}

void KeptFile::Write(const std::string& text) const {
  const std::string written = Files::WriteTemporary(path, text, true);
  std::error_code none;  // the file may not exist yet
  // Until the new file is in place, only the .last file exists, and Read would return Earlier.
  fs::rename(path, WithEnding(path, ".last"), none);
  Files::Place(written, path);
  // Renaming changes the folder, not the file, so the folder needs its own flush.
  const int folder = ::open(fs::path(path).parent_path().c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
  if (folder >= 0) {
    ::fsync(folder);
    ::close(folder);
  }
}

}  // namespace engine
