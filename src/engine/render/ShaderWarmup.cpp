#include "engine/render/ShaderWarmup.h"
#include <iterator>
#include <sstream>
#include "engine/core/Assets.h"
#include "engine/core/Frame.h"
#include "engine/core/Log.h"
#include "engine/render/CameraDrawing.h"
#include "engine/render/ShaderHelpers.h"

namespace engine {

// ---- the list of steps

static std::vector<WarmupStep> steps;
const std::vector<WarmupStep>& WarmupSteps() { return steps; }
static size_t nextStep = 0;  // index of the step that the game does next

// Adds the step for a line with a shader and its keywords, such as "Polished Floor: IN_HALL".
static void AddStep(const std::string& line) {
  std::istringstream text(line);
  std::string name;
  std::getline(text, name, ':');
  const Ref<Shader> shader = Shader::Find(name);
  if (!shader) {
    LogWarning("shaders/early.txt: unknown shader: " + name);
    return;
  }
  steps.push_back({
      .shader = shader,
      .keywords = {std::istream_iterator<std::string>(text), {}},
      .samples = 1,
      .clear = Camera::Clear::Sky,
  });
}

// The garage and photos of cars have smooth edges, which need further variants of the shaders. Players see both after the first
// race, so these variants are compiled last.
static void AddStepsForSmoothEdges() {
  constexpr int samplesPerPixel = 4;
  constexpr Camera::Clear garage = Camera::Clear::Sky, photos = Camera::Clear::Color;
  const std::vector<WarmupStep> stepsOfList = steps;
  for (const Camera::Clear clear : {garage, photos})
    for (const WarmupStep& step : stepsOfList) {
      const bool isForCars = step.keywords.contains("IN_HALL") && !step.shader->IsForCanvases();
      if (!isForCars) continue;
      steps.push_back({.shader = step.shader, .keywords = step.keywords, .samples = samplesPerPixel, .clear = clear});
    }
}

void ShaderWarmup::Begin() {
  steps.clear();
  nextStep = 0;
  std::istringstream lines(ReadAsset("shaders/early.txt"));
  for (std::string line; std::getline(lines, line);) {
    const bool isComment = line.starts_with("//");
    if (!line.empty() && !isComment) AddStep(line);
  }
  AddStepsForSmoothEdges();
}

// ---- one step

// Uses the program for a small picture without objects, since drivers only complete a program when it first draws.
static void DrawEmptyPicture(const WarmupStep& step, ShaderProgram& program) {
  static Owned<RenderTexture> plainPicture, smoothPicture;
  Owned<RenderTexture>& picture = step.samples > 1 ? smoothPicture : plainPicture;
  if (!picture) picture = RenderTexture::Create(100, 60, {.samples = step.samples});

  const Ref<Camera> camera = SceneObject::Create("Warmup")->Add<Camera>();
  constexpr int unusedLayer = 31;  // no objects have that layer
  camera->SetEnabled(false);
  camera->target = picture.get();
  camera->clear = step.clear;
  camera->cullingMask = 1 << unusedLayer;

  CameraDrawing::warmupDraw = {step.shader, &program};
  camera->Render();
  CameraDrawing::warmupDraw = {};
  camera->object->Destroy();
}

bool CompileStep(const WarmupStep& step) {
  const auto [program, isNew] = step.shader->CompileAhead(step.keywords);
  const bool hasSmoothEdges = step.samples > 1;  // requires a first draw even for a program that is compiled already
  if (!isNew && !hasSmoothEdges) return false;

  if (!step.shader->IsForCanvases()) DrawEmptyPicture(step, program);
  else if (ShaderWarmup::warmUpCanvas) ShaderWarmup::warmUpCanvas(step.shader, step.keywords);
  return true;
}

// ---- in the game

void ShaderWarmup::Fork() { ShaderHelpers::Fork(); }

// Returns true if it is time for this step. If a helper process compiles it, the game waits until the driver's cache contains the
// result. Otherwise, the game compiles a step in each frame behind the splash screen, and later only now and then.
static bool MayCompile(size_t step) {
  constexpr double splashTime = 6;  // time in s during which the splash screen hides delays
  constexpr int interval = 20;      // frames between two steps after the splash screen
  const ShaderHelpers::Progress progress = ShaderHelpers::ProgressOf(step);
  if (progress != ShaderHelpers::Progress::NoHelper) return progress == ShaderHelpers::Progress::Done;
  return Clock::realTime < splashTime || Clock::frame % interval == 0;
}

void ShaderWarmup::CompileNext() {
  constexpr int qualityFrame = 3;  // frame by which the quality level is known
  constexpr int firstFrame = 8;    // frame by which the first picture is visible
  if (Clock::frame == qualityFrame) ShaderHelpers::Start();
  if (Clock::frame < firstFrame) return;

  while (nextStep < steps.size() && MayCompile(nextStep)) {
    const bool hadWork = CompileStep(steps[nextStep]);
    ++nextStep;
    if (hadWork) break;  // at most one program per frame
  }
  if (nextStep == steps.size()) ShaderHelpers::End();
}

}  // namespace engine
