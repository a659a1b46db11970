#include "engine/render/EarlyShaders.h"
#include <sys/socket.h>
#include <sys/wait.h>
#include <unistd.h>
#include <algorithm>
#include <iterator>
#include <sstream>
#include "engine/core/Assets.h"
#include "engine/core/Frame.h"
#include "engine/core/Log.h"
#include "engine/render/Camera.h"
#include "engine/render/CameraDrawing.h"
#include "engine/render/Display.h"
#include "engine/render/Quality.h"
#include "engine/render/Shader.h"

namespace engine {

// Drivers finish a program for each kind of picture apart, when it is first drawn with.
struct Step {
  Ref<Shader> shader;
  std::set<std::string> words;  // that are defined for it
  int samples;
  Camera::Clear clear;
};
static std::vector<Step> awaited;  // the next one last
static size_t taken = 0;           // of them

// "Polished Floor: IN_HALL"
static void Await(const std::string& line) {
  const size_t colon = std::min(line.find(':'), line.size());
  const Ref<Shader> shader = Shader::Find(line.substr(0, colon));
  if (!shader) return LogWarning("shaders/early.txt: there is no shader " + line.substr(0, colon));
  std::istringstream text(line.substr(std::min(colon + 1, line.size())));
  awaited.push_back({shader, {std::istream_iterator<std::string>(text), {}}, 1, Camera::Clear::Sky});
}

void EarlyShaders::Begin() {
  std::istringstream lines(ReadAsset("shaders/early.txt"));
  for (std::string line; std::getline(lines, line);)
    if (!line.empty() && !line.starts_with("//")) Await(line);
  // The garage has smooth edges, and cars are photographed: all that comes later than the first race.
  const std::vector<Step> all = awaited;
  for (Camera::Clear clear : {Camera::Clear::Sky, Camera::Clear::Colour})
    for (const Step& step : all)
      if (step.words.contains("IN_HALL") && !step.shader->IsForCanvases()) awaited.push_back({step.shader, step.words, 4, clear});
  std::ranges::reverse(awaited);
}

// Draws a tiny picture of nothing.
static void Rehearse(const Step& step, ShaderProgram& program) {
  static Owned<RenderTexture> pictures[2];
  Owned<RenderTexture>& picture = pictures[step.samples > 1];
  if (!picture) picture = RenderTexture::Create(100, 60, step.samples);
  const Ref<Camera> camera = SceneObject::Create("Rehearsal")->Add<Camera>();
  camera->SetEnabled(false);
  camera->target = picture.get();
  camera->clear = step.clear;
  camera->cullingMask = 1 << 31;  // nothing there
  CameraDrawing::rehearsal = {step.shader, &program};
  camera->Render();
  CameraDrawing::rehearsal = {};
  camera->object->Destroy();
}

// false: there was nothing to do
static bool Take(const Step& step) {
  bool isNew = false;
  ShaderProgram& program = step.shader->Compile(step.words, isNew);
  if (step.shader->IsForCanvases() || (!isNew && step.samples == 1)) return isNew;
  Rehearse(step, program);
  return true;
}

// ---- the second process

static int ahead = -1;  // the way to it; -1: there is none
static pid_t aheadId;
static std::vector<double> done;  // when it told of each that it has compiled, s

// The driver finds what it kept by a program's inside, which changes once something was compiled of it. So each picture needs new
// programs; and those that one picture needs in several ways are all kept after as many tries.
static void TakeAhead(const Step& step) {
  static std::set<std::pair<int, Camera::Clear>> known;
  const bool isNewKind = known.insert({step.samples, step.clear}).second;
  for (int tries = isNewKind ? 3 : 1; tries > 0; --tries) {
    if (isNewKind) Shader::ForgetAll();
    else step.shader->Forget();
    Take(step);
  }
}

static void CompileAhead(int game) {
  DrawingQuality quality;
  if (recv(game, &quality, sizeof quality, MSG_WAITALL) != sizeof quality) return;  // a card draws
  Quality() = quality;
  Display::Open(Display::Kind::OffScreen);
  for (EarlyShaders::Begin(); !awaited.empty(); awaited.pop_back()) {
    TakeAhead(awaited.back());
    if (send(game, "", 1, MSG_NOSIGNAL) != 1) return;
  }
  char end;
  recv(game, &end, 1, 0);  // until the game has them all: the driver may still be writing
}

void EarlyShaders::Fork() {
  int ends[2];
  if (socketpair(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC, 0, ends)) return;
  aheadId = fork();
  close(ends[aheadId == 0 ? 0 : 1]);
  if (aheadId > 0) ahead = ends[0];
  if (aheadId < 0) close(ends[0]);
  if (aheadId != 0) return;
  try {
    CompileAhead(ends[1]);
  } catch (const std::exception&) {}  // the game compiles them itself
  _exit(0);
}

static void EndAhead() {
  close(std::exchange(ahead, -1));
  waitpid(aheadId, nullptr, 0);
}

static bool IsNextDone() {
  constexpr double writing = .3;  // s: the driver keeps it beside the next one
  char some[64];
  const ssize_t more = recv(ahead, some, sizeof some, MSG_DONTWAIT);
  if (more > 0) done.insert(done.end(), size_t(more), Clock::realTime);
  if (more == 0) EndAhead();  // it failed
  return ahead < 0 || (done.size() > taken && Clock::realTime > done[taken] + writing);
}

// ---- the game

static bool MayCompile() {
  constexpr int seldom = 20;     // frames
  constexpr double covered = 6;  // s: by the splash
  return ahead >= 0 ? IsNextDone() : Clock::realTime < covered || Clock::frame % seldom == 0;
}

void EarlyShaders::CompileNext() {
  constexpr int known = 3, first = 8;  // frames: the game has found out how finely it may draw; a picture is there
  if (ahead >= 0 && Clock::frame == known &&
      (Display::HasCard() || send(ahead, &Quality(), sizeof(DrawingQuality), MSG_NOSIGNAL) < 0))
    EndAhead();
  if (Clock::frame < first) return;
  for (bool isNew = false; !awaited.empty() && !isNew && MayCompile(); awaited.pop_back(), ++taken) isNew = Take(awaited.back());
  if (awaited.empty() && ahead >= 0) EndAhead();
}

}  // namespace engine
