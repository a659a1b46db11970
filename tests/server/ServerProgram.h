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
class ServerProgram {
 public:
  enum class FolderFrom { Argument, Default };  // Default: the server chooses its folder, and `folder` only has the log

  explicit ServerProgram(std::string folder, FolderFrom folderFrom = FolderFrom::Argument)
      : folder(std::move(folder)), folderFrom(folderFrom) {
    engine::Files::MakeFolder(this->folder);
  }
  ~ServerProgram() { End(SIGTERM); }

  // Launches the server, and waits until it accepts calls.
  void Start() {
    Launch();
    ReadPort();
  }
  // Launches the server without waiting for it.
  void Launch() {
    int pipeEnds[2];
    ASSERT_EQ(::pipe2(pipeEnds, O_CLOEXEC), 0);
    output = pipeEnds[0];
    process = Spawn(/*standardOutput=*/pipeEnds[1]);
    ::close(pipeEnds[1]);
  }
  // Sends the server a signal that ends it, and waits for its end.
  void End(int signal) {
    if (!process) return;
    ::kill(process, signal);
    ::waitpid(process, nullptr, 0);
    ::close(output);
    process = 0;
  }

  const std::string folder;
  std::string Log() const { return folder + "/log"; }  // path of the file with the server's messages

  std::atomic<int> port = 1;  // changes with each start; before the first one, a port without a server
  // Returns a function that returns the current port. Devices need it to find the server after a restart.
  std::function<int()> PortSource() {
    return [this] { return port.load(); };
  }

 private:
  // Starts the program, and returns its process id; 0 if that fails. standardOutput: file descriptor to which it writes
  pid_t Spawn(int standardOutput) const {
    posix_spawn_file_actions_t files;
    posix_spawn_file_actions_init(&files);
    posix_spawn_file_actions_adddup2(&files, standardOutput, STDOUT_FILENO);
    posix_spawn_file_actions_addopen(&files, STDERR_FILENO, Log().c_str(), O_WRONLY | O_CREAT | O_APPEND, 0600);

    std::string program = std::filesystem::read_symlink("/proc/self/exe").parent_path() / "vexa-road-server";
    std::string anyPort = "0";
    std::string dataFolder = folderFrom == FolderFrom::Argument ? folder : "";
    char* const arguments[] = {program.data(), anyPort.data(), dataFolder.data(), nullptr};
    pid_t newProcess = 0;
    const int error = ::posix_spawn(&newProcess, program.c_str(), &files, nullptr, arguments, environ);
    posix_spawn_file_actions_destroy(&files);
    EXPECT_EQ(error, 0) << program << " can't be started";
    return error ? 0 : newProcess;
  }
  // Waits for the address that the server prints when it accepts calls, "http://127.0.0.1:8147/call/", and takes the port from it.
  void ReadPort() {
    char address[100] = "";
    ASSERT_GT(::read(output, address, sizeof address - 1), 0) << "the server doesn't start: " << engine::Files::ReadAllText(Log());
    const char* const colon = std::strrchr(address, ':');
    ASSERT_TRUE(colon) << address;
    port = std::atoi(colon + 1);
  }

  const FolderFrom folderFrom;
  pid_t process = 0;
  int output = -1;  // file descriptor from which the test reads the server's standard output
};
