#include "engine/render/ShaderWarmup.h"
#include <sys/socket.h>
#include <sys/wait.h>
#include <unistd.h>
#include <algorithm>
#include <chrono>
#include <filesystem>
#include <fstream>
#include <iterator>
#include <sstream>
#include <thread>
#include "engine/core/Assets.h"
#include "engine/core/Frame.h"
#include "engine/core/Log.h"
#include "engine/render/Camera.h"
#include "engine/render/CameraDrawing.h"
#include "engine/render/Display.h"
#include "engine/render/Quality.h"
#include "engine/render/Shader.h"

namespace engine {

// Drivers finish a program separately for each kind of picture, at its first draw call.
struct Step {
  Ref<Shader> shader;
  std::set<std::string> keywords;  // defined for it
  int samples;
  Camera::Clear clear;
};
static std::vector<Step> pending;  // steps to do, the next one last
static size_t doneCount = 0;       // number of steps done

// "Polished Floor: IN_HALL"
static void AddPending(const std::string& line) {
  const size_t colon = std::min(line.find(':'), line.size());
  const Ref<Shader> shader = Shader::Find(line.substr(0, colon));
  if (!shader) return LogWarning("shaders/early.txt: unknown shader: " + line.substr(0, colon));
  std::istringstream text(line.substr(std::min(colon + 1, line.size())));
  pending.push_back({shader, {std::istream_iterator<std::string>(text), {}}, 1, Camera::Clear::Sky});
}

void ShaderWarmup::Begin() {
  std::istringstream lines(ReadAsset("shaders/early.txt"));
  for (std::string line; std::getline(lines, line);)
    if (!line.empty() && !line.starts_with("//")) AddPending(line);
  // The garage has smooth edges, and cars are photographed. Both come later than the first race, so
  // these variants are compiled last.
  const std::vector<Step> all = pending;
  for (Camera::Clear clear : {Camera::Clear::Sky, Camera::Clear::Color})
    for (const Step& step : all)
      if (step.keywords.contains("IN_HALL") && !step.shader->IsForCanvases())
        pending.push_back({step.shader, step.keywords, 4, clear});
  std::ranges::reverse(pending);
}

// Draws nothing into a tiny picture.
static void DrawWarmup(const Step& step, ShaderProgram& program) {
  static Owned<RenderTexture> pictures[2];
  Owned<RenderTexture>& picture = pictures[step.samples > 1];
  if (!picture) picture = RenderTexture::Create(100, 60, {.samples = step.samples});
  const Ref<Camera> camera = SceneObject::Create("Rehearsal")->Add<Camera>();
  camera->SetEnabled(false);
  camera->target = picture.get();
  camera->clear = step.clear;
  camera->cullingMask = 1 << 31;  // no objects have that layer
  CameraDrawing::warmupDraw = {step.shader, &program};
  camera->Render();
  CameraDrawing::warmupDraw = {};
  camera->object->Destroy();
}

// Returns false if there was nothing to do.
static bool CompileStep(const Step& step) {
  const auto [program, isNew] = step.shader->CompileAhead(step.keywords);
  if (!isNew && step.samples == 1) return false;
  if (!step.shader->IsForCanvases()) DrawWarmup(step, program);
  else if (ShaderWarmup::warmUpCanvas) ShaderWarmup::warmUpCanvas(step.shader, step.keywords);
  return true;
}

// ---- helper processes

// A process that compiles shaders ahead of the game. Of n helpers, each compiles every n-th one.
struct Helper {
  int connection = -1;  // a socket; -1: it has ended
  pid_t pid = 0;
  size_t doneSteps = 0;

  void Listen() {
    char buffer[64];
    const ssize_t received = recv(connection, buffer, sizeof buffer, MSG_DONTWAIT);
    if (received > 0) doneSteps += size_t(received);
    if (received == 0) End();  // it has failed
  }
  void End() {
    if (connection < 0) return;
    close(connection);
    connection = -1;
    waitpid(pid, nullptr, 0);
  }
};
static std::vector<Helper> helpers;

// The driver's disk cache identifies a program by its internal state, which changes once a variant of it was compiled. So each kind
// of picture needs new programs, and those with several variants for one picture need as many tries until all are cached.
static void CompileForCache(const Step& step) {
  static std::set<std::pair<int, Camera::Clear>> seenKinds;
  const bool isNewKind = seenKinds.insert({step.samples, step.clear}).second;
  for (int tries = isNewKind ? 3 : 1; tries > 0; --tries) {
    if (isNewKind) Shader::ForgetAll();
    else step.shader->ForgetPrograms();
    CompileStep(step);
  }
}

// True once the driver's threads have written its disk cache: then they sleep.
static bool IsCacheWritten() {
  for (const auto& thread : std::filesystem::directory_iterator("/proc/self/task")) {
    std::string text;
    std::getline(std::ifstream(thread.path() / "stat"), text);  // "17 (vexa-ro:disk$0) S ..."
    if (text.find("disk$") != text.npos && text.find(") S") == text.npos) return false;
  }
  return true;
}

static void CompileAhead(int gameSocket, size_t helperIndex, size_t helperCount) {
  DrawingQuality quality;
  if (recv(gameSocket, &quality, sizeof quality, MSG_WAITALL) != sizeof quality) return;  // the game has a graphics card
  Quality() = quality;
  Display::Open(Display::Kind::OffScreen);
  ShaderWarmup::Begin();
  for (size_t i = 0; i < pending.size(); ++i) {
    if (i % helperCount != helperIndex) continue;
    CompileForCache(pending[pending.size() - 1 - i]);
    for (int tries = 0; tries < 200 && !IsCacheWritten(); ++tries) std::this_thread::sleep_for(std::chrono::milliseconds(5));
    if (send(gameSocket, "", 1, MSG_NOSIGNAL) != 1) return;
  }
  char end;
  recv(gameSocket, &end, 1, 0);  // a helper that ends before the game has finished counts as failed
}

void ShaderWarmup::Fork() {
  const size_t count = std::clamp(std::thread::hardware_concurrency() / 2, 1u, 3u);  // the game needs processors, too
  for (size_t i = 0; i < count; ++i) {
    int sockets[2];
    if (socketpair(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC, 0, sockets)) return;
    const pid_t pid = fork();
    close(sockets[pid == 0 ? 0 : 1]);
    if (pid > 0) helpers.push_back({sockets[0], pid});
    if (pid < 0) close(sockets[0]);
    if (pid != 0) continue;
    for (const Helper& other : helpers) close(other.connection);
    try {
      CompileAhead(sockets[1], i, count);
    } catch (const std::exception&) {}  // then the game compiles them itself
    _exit(0);
  }
}

static void EndHelpers() {
  for (Helper& helper : helpers) helper.End();
}

// ---- the game

static bool MayCompile() {
  constexpr int interval = 20;      // frames
  constexpr double splashTime = 6;  // s during which the splash screen hides delays
  if (!helpers.empty()) {
    Helper& helper = helpers[doneCount % helpers.size()];
    if (helper.connection >= 0) helper.Listen();
    if (helper.connection >= 0) return helper.doneSteps > doneCount / helpers.size();
  }
  return Clock::realTime < splashTime || Clock::frame % interval == 0;
}

void ShaderWarmup::CompileNext() {
  constexpr int qualityKnown = 3, first = 8;  // frames after which the quality level is known, and the first picture is visible
  if (Clock::frame == qualityKnown)
    for (Helper& helper : helpers)
      if (Display::HasGpu() || send(helper.connection, &Quality(), sizeof(DrawingQuality), MSG_NOSIGNAL) < 0) helper.End();
  if (Clock::frame < first) return;
  bool isNew = false;
  while (!pending.empty() && !isNew && MayCompile()) {
    isNew = CompileStep(pending.back());
    pending.pop_back();
    ++doneCount;
  }
  if (pending.empty()) EndHelpers();
}

}  // namespace engine
