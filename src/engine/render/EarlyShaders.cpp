#include "engine/render/EarlyShaders.h"
#include <algorithm>
#include <iterator>
#include <sstream>
#include "engine/core/Assets.h"
#include "engine/core/Frame.h"
#include "engine/core/Log.h"
#include "engine/render/Camera.h"
#include "engine/render/CameraDrawing.h"
#include "engine/render/Display.h"
#include "engine/render/Shader.h"

namespace engine {

static std::vector<std::string> awaited;  // the next one last

void EarlyShaders::Begin() {
  std::istringstream lines(ReadAsset("shaders/early.txt"));
  for (std::string line; std::getline(lines, line);)
    if (!line.empty() && !line.starts_with("//")) awaited.push_back(line);
  std::ranges::reverse(awaited);
}

// A tiny picture of nothing, as races are drawn, or halls with their smooth edges.
static void Rehearse(Ref<Shader> shader, ShaderProgram* program, bool isInHall) {
  static Owned<RenderTexture> pictures[2];
  Owned<RenderTexture>& picture = pictures[isInHall];
  if (!picture) picture = RenderTexture::Create(100, 60, isInHall ? 4 : 1);
  const Ref<Camera> camera = SceneObject::Create("Rehearsal")->Add<Camera>();
  camera->SetEnabled(false);
  camera->target = picture.get();
  camera->cullingMask = 0;
  CameraDrawing::rehearsal = {shader, program};
  camera->Render();
  CameraDrawing::rehearsal = {};
  camera->object->Destroy();
}

// "Polished Floor: IN_HALL"; false: it was there.
static bool Compile(const std::string& line) {
  const size_t colon = std::min(line.find(':'), line.size());
  const Ref<Shader> shader = Shader::Find(line.substr(0, colon));
  if (!shader) {
    LogWarning("shaders/early.txt: there is no shader " + line.substr(0, colon));
    return false;
  }
  std::istringstream text(line.substr(std::min(colon + 1, line.size())));
  const std::set<std::string> words{std::istream_iterator<std::string>(text), {}};
  ShaderProgram* program = shader->Compile(words);
  if (program && (shader->IsForMeshes() || shader->IsForParticles())) Rehearse(shader, program, words.contains("IN_HALL"));
  return program;
}

// Without a card also what makes the small copies of pictures is compiled, for each kind of side apart.
static bool CompileNextCopying() {
  static int kinds = Display::HasCard() ? 0 : 4;  // to come
  if (kinds > 0) {
    --kinds;
    Texture::Create(kinds & 1 ? 8 : 5, kinds & 2 ? 8 : 5)->OnCard();
  }
  return kinds > 0;
}

void EarlyShaders::CompileNext() {
  constexpr int first = 8, seldom = 20;  // frames: a picture comes, and the game finds out how finely it may draw
  constexpr double covered = 6;          // s: by the splash. On the very first start one can take a tenth of a second
  if (Clock::frame < first || (Clock::realTime > covered && Clock::frame % seldom) || CompileNextCopying()) return;
  for (bool isNew = false; !awaited.empty() && !isNew; awaited.pop_back()) isNew = Compile(awaited.back());
}

}  // namespace engine
