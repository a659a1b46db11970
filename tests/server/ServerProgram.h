#pragma once
#include <fcntl.h>
#include <gtest/gtest.h>
#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>
#include <atomic>
#include <csignal>
#include <cstring>
#include <filesystem>
#include <functional>
#include <string>
#include <utility>
#include "engine/storage/Files.h"

// The game server as a program of its own, which tests can kill.
struct ServerProgram {
  enum class FolderFrom { Argument, Default };  // Default: the server chooses its folder, and `folder` only has the log
  explicit ServerProgram(std::string folder, FolderFrom folderFrom = FolderFrom::Argument)
      : folder(std::move(folder)), folderFrom(folderFrom) {
    engine::Files::MakeFolder(this->folder);
  }
  ~ServerProgram() { End(SIGTERM); }

  void Launch() {  // doesn't wait until the server accepts calls
    int out[2];
    ASSERT_EQ(::pipe2(out, O_CLOEXEC), 0);
    posix_spawn_file_actions_t files;
    posix_spawn_file_actions_init(&files);
    posix_spawn_file_actions_adddup2(&files, out[1], STDOUT_FILENO);
    posix_spawn_file_actions_addopen(&files, STDERR_FILENO, Log().c_str(), O_WRONLY | O_CREAT | O_APPEND, 0600);
    const std::string path = std::filesystem::read_symlink("/proc/self/exe").parent_path() / "vexa-road-server";
    const char* arguments[] = {path.c_str(), "0", folderFrom == FolderFrom::Argument ? folder.c_str() : "", nullptr};
    pid_t newProcess = 0;
    const int failed = ::posix_spawn(&newProcess, path.c_str(), &files, nullptr, const_cast<char**>(arguments), environ);
    posix_spawn_file_actions_destroy(&files);
    ::close(out[1]);
    output = out[0];
    ASSERT_EQ(failed, 0) << path;
    process = newProcess;
  }
  // Launches the server, and waits until it accepts calls.
  void Start() {
    Launch();
    char address[100] = "";  // "http://127.0.0.1:8147/call/"
    ASSERT_GT(::read(output, address, sizeof address - 1), 0) << "the server doesn't start: " << engine::Files::ReadAllText(Log());
    const char* const colon = std::strrchr(address, ':');
    ASSERT_TRUE(colon) << address;
    port = std::atoi(colon + 1);
  }
  void End(int signal) {
    if (!process) return;
    ::kill(process, signal);
    ::waitpid(process, nullptr, 0);
    ::close(output);
    process = 0;
  }
  std::string Log() const { return folder + "/log"; }
  // Returns a function that returns the server's current port. Devices need it to find the server after a restart, which changes
  // the port.
  std::function<int()> PortSource() {
    return [this] { return port.load(); };
  }

  const std::string folder;
  const FolderFrom folderFrom;
  std::atomic<int> port = 1;  // initially a port without a server
  pid_t process = 0;
  int output = -1;  // reading end of its standard output
};
