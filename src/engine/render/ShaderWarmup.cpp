#include "engine/render/ShaderWarmup.h"
#include <iterator>
#include <sstream>
#include "engine/core/Assets.h"
#include "engine/core/Frame.h"
#include "engine/core/Log.h"
#include "engine/render/CameraDrawing.h"
#include "engine/render/ShaderHelpers.h"

namespace engine {

static std::vector<WarmupStep> steps;
static size_t doneCount = 0;  // number of steps that are done; also the index of the next one

// ---- steps

// Adds the step for a line with a shader and its keywords, such as "Polished Floor: IN_HALL".
static void AddStep(const std::string& line) {
  const size_t colon = std::min(line.find(':'), line.size());
  const Ref<Shader> shader = Shader::Find(line.substr(0, colon));
  if (!shader) return LogWarning("shaders/early.txt: unknown shader: " + line.substr(0, colon));
  std::istringstream words(line.substr(std::min(colon + 1, line.size())));
  steps.push_back({
      .shader = shader,
      .keywords = {std::istream_iterator<std::string>(words), {}},
      .samples = 1,
      .clear = Camera::Clear::Sky,
  });
}

void ShaderWarmup::Begin() {
  steps.clear();
  doneCount = 0;
  std::istringstream lines(ReadAsset("shaders/early.txt"));
  for (std::string line; std::getline(lines, line);)
    if (!line.empty() && !line.starts_with("//")) AddStep(line);
  // The garage and photos of cars have smooth edges, which need further variants of the shaders. Players see both after the first
  // race, so these variants are compiled last.
  constexpr int samplesForSmoothEdges = 4;
  const std::vector<WarmupStep> all = steps;
  for (Camera::Clear clear : {Camera::Clear::Sky, Camera::Clear::Color})  // for the garage and for photos
    for (const WarmupStep& step : all) {
      const bool isForGarageAndPhotos = step.keywords.contains("IN_HALL") && !step.shader->IsForCanvases();
      if (isForGarageAndPhotos)
        steps.push_back({.shader = step.shader, .keywords = step.keywords, .samples = samplesForSmoothEdges, .clear = clear});
    }
}

// Uses the program for a tiny picture without objects, since drivers only complete a program when it first draws.
static void DrawEmptyPicture(const WarmupStep& step, ShaderProgram& program) {
  static Owned<RenderTexture> plainPicture, smoothPicture;
  Owned<RenderTexture>& picture = step.samples > 1 ? smoothPicture : plainPicture;
  if (!picture) picture = RenderTexture::Create(100, 60, {.samples = step.samples});
  const Ref<Camera> camera = SceneObject::Create("Warmup")->Add<Camera>();
  camera->SetEnabled(false);
  camera->target = picture.get();
  camera->clear = step.clear;
  camera->cullingMask = 1 << 31;  // no objects have that layer
  CameraDrawing::warmupDraw = {step.shader, &program};
  camera->Render();
  CameraDrawing::warmupDraw = {};
  camera->object->Destroy();
}

// ---- for ShaderHelpers

const std::vector<WarmupStep>& WarmupSteps() { return steps; }

bool CompileStep(const WarmupStep& step) {
  const auto [program, isNew] = step.shader->CompileAhead(step.keywords);
  if (!isNew && step.samples == 1) return false;  // with several samples per pixel, a known program has to draw once again
  if (!step.shader->IsForCanvases()) DrawEmptyPicture(step, program);
  else if (ShaderWarmup::warmUpCanvas) ShaderWarmup::warmUpCanvas(step.shader, step.keywords);
  return true;
}

// ---- in the game

void ShaderWarmup::Fork() { ShaderHelpers::Fork(); }

// Returns true if it is time for the next step. If a helper process compiles it, the game waits until the driver's cache contains
// the result. Otherwise, the game compiles a step now and then, and as fast as it can behind the splash screen.
static bool MayCompile() {
  constexpr int interval = 20;      // frames
  constexpr double splashTime = 6;  // time in s during which the splash screen hides delays
  if (const std::optional<bool> isCached = ShaderHelpers::IsStepDone(doneCount)) return *isCached;
  return Clock::realTime < splashTime || Clock::frame % interval == 0;
}

void ShaderWarmup::CompileNext() {
  constexpr int qualityFrame = 3;  // frame by which the quality level is known
  constexpr int firstFrame = 8;    // frame by which the first picture is visible
  if (Clock::frame == qualityFrame) ShaderHelpers::Start();
  if (Clock::frame < firstFrame) return;
  bool isNew = false;
  while (doneCount < steps.size() && !isNew && MayCompile()) {
    isNew = CompileStep(steps[doneCount]);
    ++doneCount;
  }
  if (doneCount == steps.size()) ShaderHelpers::End();
}

}  // namespace engine
