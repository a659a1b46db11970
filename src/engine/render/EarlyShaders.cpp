#include "engine/render/EarlyShaders.h"
#include <algorithm>
#include <iterator>
#include <sstream>
#include "engine/core/Assets.h"
#include "engine/core/Frame.h"
#include "engine/core/Log.h"
#include "engine/render/Display.h"
#include "engine/render/Shader.h"

namespace engine {

static std::vector<std::string> awaited;               // the next one last

void EarlyShaders::Begin() {
  std::istringstream lines(ReadAsset("shaders/early.txt"));
  for (std::string line; std::getline(lines, line);) if (!line.empty() && !line.starts_with("//")) awaited.push_back(line);
  std::ranges::reverse(awaited);
}

// "Polished Floor: IN_HALL"; false: it was there.
static bool Compile(const std::string& line) {
  const size_t colon = std::min(line.find(':'), line.size());
  const Ref<Shader> shader = Shader::Find(line.substr(0, colon));
  if (!shader) return LogWarning("shaders/early.txt: there is no shader " + line.substr(0, colon)), false;
  std::istringstream words(line.substr(std::min(colon + 1, line.size())));
  return shader->Compile({std::istream_iterator<std::string>(words), {}});
}

// Without a card also what makes the small copies of pictures is compiled, for each kind of side apart.
static void CompileNextCopying() {
  static int kinds = Display::HasCard() ? 0 : 4;       // to come
  if (kinds > 0) --kinds, Texture::Create(kinds & 1 ? 8 : 5, kinds & 2 ? 8 : 5)->OnCard();
}

void EarlyShaders::CompileNext() {
  constexpr int first = 8;                             // frames: a picture comes, and the game finds out how finely it may draw
  if (Clock::frame < first) return;
  if (Clock::frame % 2) return CompileNextCopying();
  for (bool isNew = false; !awaited.empty() && !isNew; awaited.pop_back()) isNew = Compile(awaited.back());
}

}  // namespace engine
