#include "engine/storage/DurableFile.h"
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

static std::string PreviousVersion(const std::string& path) { return path + ".last"; }
static std::string HiddenFile(const std::string& path, const char* suffix) {
  return (fs::path(path).parent_path() / ("." + fs::path(path).filename().string() + suffix)).string();
}

// Locks the file. Returns false if another program keeps it locked. Waits for up to 3 s, since a program that has just ended may
// still be writing.
static bool TryLock(int file) {
  for (int tries = 0; ::flock(file, LOCK_EX | LOCK_NB) != 0; ++tries) {
    if (errno != EWOULDBLOCK) return true;  // this file system has no locks
    if (tries == 30) return false;
    std::this_thread::sleep_for(std::chrono::milliseconds(100));
  }
  return true;
}

// Removes temporary files of programs that were killed while writing. Files::WriteTemporary has named them ".NAME.XXXXXX".
static void RemoveTemporaryFiles(const std::string& path) {
  std::error_code error;
  for (auto& other : fs::directory_iterator(fs::path(path).parent_path(), error)) {
    const std::string name = other.path().string();
    if (name.starts_with(HiddenFile(path, ".")) && name != HiddenFile(path, ".lock")) fs::remove(other.path(), error);
  }
}

DurableFile::DurableFile(const std::string& path) : path(path) {
  const fs::path folder = fs::path(path).parent_path();
  Files::MakeFolder(folder);
  const int file = ::open(HiddenFile(path, ".lock").c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0600);
  if (file < 0) return;  // the folder isn't writable: Write reports it
  lock = std::shared_ptr<const int>(new int(file), [](const int* descriptor) {
    ::close(*descriptor);
    delete descriptor;
  });
  if (!TryLock(file)) throw std::runtime_error("Another running game or server uses " + path + ". Close it first.");
  RemoveTemporaryFiles(path);
}

std::string DurableFile::PutAside(const std::string& path, const std::string& suffix) {
  std::string newPath = path + suffix;
  for (int number = 2; Files::Exists(newPath); ++number) newPath = path + suffix + std::to_string(number);
  std::error_code error;
  fs::rename(path, newPath, error);
  return error ? path : newPath;
}

DurableFile::Version DurableFile::Read(const std::function<void(const std::string& text)>& parse) const {
  for (const std::string& candidate : {path, PreviousVersion(path)}) {
    if (!Files::Exists(candidate)) continue;
    try {
      parse(Files::ReadAllText(candidate));
      if (candidate == path) return Version::Latest;
      LogWarning(path + " was lost; its previous version is used instead");
      return Version::Previous;
    } catch (const std::exception& e) {
      const std::string newPath = PutAside(candidate, ".damaged");
      LogError(candidate + " is damaged (" + e.what() + "); it is kept as " + newPath);
    }
  }
  return Version::None;
}

// At each moment, either the file or its previous version is complete.
void DurableFile::Write(const std::string& text) const {
  const std::string temporaryPath = Files::WriteTemporary(path, text, Files::Flush::AtOnce);
  std::error_code ignored;  // the file may not exist yet
  fs::rename(path, PreviousVersion(path), ignored);
  Files::CommitTemporary(temporaryPath, path);
  const int folder = ::open(fs::path(path).parent_path().c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
  if (folder >= 0) {
    ::fsync(folder);  // so that the new names are on the disk, too
    ::close(folder);
  }
}

}  // namespace engine
