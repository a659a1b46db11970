#include "engine/storage/DurableFile.h"
#include <fcntl.h>
#include <sys/file.h>
#include <chrono>
#include <filesystem>
#include <thread>
#include "engine/core/Log.h"
#include "engine/storage/FileDescriptor.h"
#include "engine/storage/Files.h"

namespace engine {

namespace fs = std::filesystem;

// ---- the lock

static std::string LockPath(const std::string& path) {
  const fs::path file(path);
  return file.parent_path() / ("." + file.filename().string() + ".lock");
}

// Returns false if another program keeps the file locked. Waits, since a program that has just ended may still be writing.
static bool TryLock(const FileDescriptor& file) {
  constexpr std::chrono::seconds timeout{3};
  constexpr std::chrono::milliseconds retryInterval{100};
  const auto deadline = std::chrono::steady_clock::now() + timeout;
  while (::flock(file.Number(), LOCK_EX | LOCK_NB) != 0) {
    if (errno != EWOULDBLOCK) return true;  // this file system has no locks
    if (std::chrono::steady_clock::now() >= deadline) return false;
    std::this_thread::sleep_for(retryInterval);
  }
  return true;
}

DurableFile::DurableFile(const std::string& path) : path(path) {
  Files::MakeFolder(fs::path(path).parent_path());
  lock = std::make_shared<FileDescriptor>(::open(LockPath(path).c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0600));
  if (!lock->IsOpen()) return;  // the folder isn't writable: Write reports it
  if (!TryLock(*lock)) throw std::runtime_error("Another running game or server uses " + path + ". Close it first.");
  Files::DeleteTemporaries(path);
}

// ---- reading and writing

static std::string PreviousVersion(const std::string& path) { return path + ".last"; }

// Returns false if the file is missing or damaged. A damaged file is renamed.
static bool TryRead(const std::string& path, const DurableFile::Parser& parse) {
  if (!Files::Exists(path)) return false;
  try {
    parse(Files::ReadAllText(path));
    return true;
  } catch (const std::exception& e) {
    const std::string newPath = Files::PutAside(path, ".damaged");
    LogError(path + " is damaged (" + e.what() + "); it is kept as " + newPath);
    return false;
  }
}

DurableFile::Version DurableFile::Read(const Parser& parse) const {
  if (TryRead(path, parse)) return Version::Latest;
  if (!TryRead(PreviousVersion(path), parse)) return Version::None;
  LogWarning(path + " was lost; its previous version is used instead");
  return Version::Previous;
}

// At each moment, either the file or its previous version is complete.
void DurableFile::Write(const std::string& text) const {
  const std::string temporaryPath = Files::WriteTemporary(path, text, Files::Flush::AtOnce);
  std::error_code ignored;  // the file may not exist yet
  fs::rename(path, PreviousVersion(path), ignored);
  Files::CommitTemporary(temporaryPath, path);

  const FileDescriptor folder(::open(fs::path(path).parent_path().c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC));
  if (folder.IsOpen()) ::fsync(folder.Number());  // so that the new names are on the disk, too
}

}  // namespace engine
