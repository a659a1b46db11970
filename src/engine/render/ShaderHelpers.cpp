#include "engine/render/ShaderHelpers.h"
#include <sys/socket.h>
#include <sys/wait.h>
#include <unistd.h>
#include <algorithm>
#include <chrono>
#include <filesystem>
#include <fstream>
#include <thread>
#include "engine/render/Display.h"
#include "engine/render/Quality.h"
#include "engine/render/ShaderWarmup.h"

namespace engine {

namespace {

// A process that compiles shaders ahead of the game. With n helpers, each does every n-th of the WarmupSteps, and sends a byte
// after each.
struct HelperProcess {
  int connection = -1;  // a socket; -1: it has ended
  pid_t pid = 0;
  size_t doneSteps = 0;

  bool HasEnded() const { return connection < 0; }
  void CountDoneSteps() {
    if (HasEnded()) return;
    char buffer[64];
    const ssize_t received = recv(connection, buffer, sizeof buffer, MSG_DONTWAIT);
    if (received > 0) doneSteps += size_t(received);
    if (received == 0) End();  // the helper process has ended
  }
  void End() {
    if (HasEnded()) return;
    close(connection);
    connection = -1;
    waitpid(pid, nullptr, 0);
  }
};

}  // namespace

static std::vector<HelperProcess> helpers;

// ---- in a helper

// Compiles a program for the driver's disk cache. The driver makes variants of it for different kinds of pictures, and the cache
// has an entry for each. So the program is compiled again for each kind, even if it exists already.
static void CompileForCache(const WarmupStep& step) {
  static std::set<std::pair<int, Camera::Clear>> seenKinds;
  const bool isNewKind = seenKinds.insert({step.samples, step.clear}).second;
  if (!isNewKind) {
    step.shader->ForgetPrograms();
    CompileStep(step);
    return;
  }
  constexpr int maxVariants = 3;  // variants that the driver makes of the first program of a kind, one each time
  for (int i = 0; i < maxVariants; ++i) {
    Shader::ForgetProgramsOfAllShaders();
    CompileStep(step);
  }
}

// Returns true once the threads with which Mesa writes its disk cache sleep again.
static bool IsCacheWritten() {
  for (const auto& thread : std::filesystem::directory_iterator("/proc/self/task")) {
    std::string text;
    std::getline(std::ifstream(thread.path() / "stat"), text);  // "17 (vexa-ro:disk$0) S ..."
    if (text.find("disk$") != text.npos && text.find(") S") == text.npos) return false;
  }
  return true;
}

static void WaitForCache() {
  constexpr std::chrono::milliseconds pollInterval{5};
  constexpr std::chrono::milliseconds maxWait{1000};
  for (std::chrono::milliseconds waited{0}; waited < maxWait && !IsCacheWritten(); waited += pollInterval)
    std::this_thread::sleep_for(pollInterval);
}

static void RunHelper(int connection, size_t index, size_t count) {
  DrawingQuality quality;
  if (recv(connection, &quality, sizeof quality, MSG_WAITALL) != sizeof quality) return;  // the game has a graphics card

  Quality() = quality;
  Display::Open(Display::Kind::OffScreen);
  ShaderWarmup::Begin();
  for (size_t i = index; i < WarmupSteps().size(); i += count) {
    CompileForCache(WarmupSteps()[i]);
    WaitForCache();
    if (send(connection, "", 1, MSG_NOSIGNAL) != 1) return;  // one byte for each step
  }

  // Waits until the game closes the connection: a helper that ends earlier counts as failed.
  char unused;
  recv(connection, &unused, 1, 0);
}

// ---- in the game

// Returns false if the system can't create another process.
static bool ForkHelper(size_t index, size_t count) {
  int sockets[2];
  if (socketpair(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC, 0, sockets)) return false;
  const auto [gameEnd, helperEnd] = sockets;

  const pid_t pid = fork();
  const bool isHelper = pid == 0;
  if (isHelper) {
    close(gameEnd);
    for (const HelperProcess& other : helpers) close(other.connection);
    try {
      RunHelper(helperEnd, index, count);
    } catch (const std::exception&) {}  // the game compiles the shaders itself if a helper fails
    _exit(0);
  }

  close(helperEnd);
  if (pid < 0) {
    close(gameEnd);
    return false;
  }
  helpers.push_back({.connection = gameEnd, .pid = pid});
  return true;
}

void ShaderHelpers::Fork() {
  constexpr unsigned maxHelpers = 3;
  const size_t count = std::clamp(std::thread::hardware_concurrency() / 2, 1u, maxHelpers);  // the game needs processors, too
  while (helpers.size() < count) {
    if (ForkHelper(helpers.size(), count)) continue;
    End();  // ends all helpers, since each compiles only its share of the steps
    helpers.clear();
    return;
  }
}

void ShaderHelpers::Start() {
  if (Display::HasGpu()) return End();
  for (HelperProcess& helper : helpers) {
    const bool hasEnded = send(helper.connection, &Quality(), sizeof(DrawingQuality), MSG_NOSIGNAL) < 0;
    if (hasEnded) helper.End();
  }
}

ShaderHelpers::Progress ShaderHelpers::ProgressOf(size_t step) {
  if (helpers.empty()) return Progress::NoHelper;
  HelperProcess& helper = helpers[step % helpers.size()];
  helper.CountDoneSteps();
  if (helper.HasEnded()) return Progress::NoHelper;
  const size_t earlierSteps = step / helpers.size();  // number of steps that this helper does before this one
  return helper.doneSteps > earlierSteps ? Progress::Done : Progress::Compiling;
}

void ShaderHelpers::End() {
  for (HelperProcess& helper : helpers) helper.End();
}

}  // namespace engine
