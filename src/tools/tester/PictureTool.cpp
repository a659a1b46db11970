#include <imgui/imgui.h>
#include "engine/render/Texture.h"
#include "game/race/cameras/CarCamera.h"
#include "game/race/effects/PostEffect.h"
#include "game/race/session/GameEngine.h"
#include "tools/tester/RaceTool.h"

using engine::Colour, engine::Ref, engine::Vector3;

namespace KovraEngine {
namespace {

// A kind of colour vision: how each of the three primary colours is perceived.
struct Sight {
  const char* name;
  Vector3 red, green, blue;  // fractions of the actual red, green and blue light
};
constexpr Sight sights[] = {{"Everyone", {1, 0, 0}, {0, 1, 0}, {0, 0, 1}},
    {"Who sees no red", {.112f, .888f, 0}, {.112f, .888f, 0}, {.004f, -.004f, 1}},
    {"Who sees no green", {.293f, .707f, 0}, {.293f, .707f, 0}, {-.022f, .022f, 1}},
    {"Who sees no blue", {1, .145f, -.145f}, {0, .859f, .141f}, {0, .859f, .141f}},
    {"Who sees no colours", {.213f, .715f, .072f}, {.213f, .715f, .072f}, {.213f, .715f, .072f}}};

// Shows the race, except its gauges, as colour-blind players see it, to check that signs and rivals are recognisable; and single
// colour channels.
class PictureTool : public RaceTool {
 public:
  const char* Title() const override { return "Picture"; }
  void Leave() override { *this = PictureTool(); }  // the camera is destroyed, together with its effects
  void Draw() override {
    const Ref<CarCamera> chase = GameEngine::Instance()->Camera();
    if (!chase || !chase->Camera()) return;
    engine::SceneObject& eye = *chase->Camera()->object;
    ImGui::TextUnformatted("As seen by");
    for (int i = 0; i < int(std::size(sights)); ++i)
      if (ImGui::RadioButton(sights[i].name, &sight, i)) ApplySight(eye, sights[i]);
    bool isChanged = false;
    for (size_t i = 0; i < channels.size(); ++i) {
      if (i) ImGui::SameLine();
      isChanged |= ImGui::Checkbox(std::array{"Red", "Green", "Blue"}[i], &channels[i]);
    }
    if (isChanged) Keep(eye);
  }

 private:
  void ApplySight(engine::SceneObject& eye, const Sight& as) {
    constexpr int steps = 17;
    constexpr float gamma = 2.2f;  // exponent between displayed values and light
    table = engine::Texture::Create(steps, steps, engine::TextureKind::Volume, steps);
    table->wrap = engine::TextureWrap::Clamp;
    table->filter = engine::TextureFilter::Bilinear;
    for (int b = 0; b < steps; ++b)
      for (int g = 0; g < steps; ++g)
        for (int r = 0; r < steps; ++r) {
          const Vector3 light = glm::pow(Vector3(r, g, b) / float(steps - 1), Vector3(gamma)),
                        seen =
                            glm::pow(glm::max(Vector3(glm::dot(as.red, light), glm::dot(as.green, light), glm::dot(as.blue, light)),
                                         Vector3(0)),
                                Vector3(1 / gamma));
          table->At(r, g, b) = Colour{seen.x, seen.y, seen.z}.Packed();
        }
    table->Changed();
    if (!eyes) eyes = eye.Add<FastLUTPostprocess>();
    eyes->lutTexture = table.get();
    eyes->clampColorRangeTo01 = true;
    eyes->Refresh();
  }
  // Shows only the selected colour channels.
  void Keep(engine::SceneObject& eye) {
    if (!kept) kept = eye.Add<ShaderControl::Effect>();
    static constexpr std::array names{"ENABLE_RED_CHANNEL", "ENABLE_GREEN_CHANNEL", "ENABLE_BLUE_CHANNEL"};
    kept->keywords.clear();
    for (size_t i = 0; i < names.size(); ++i)
      if (channels[i]) kept->keywords.push_back(names[i]);
  }

  int sight = 0;
  std::array<bool, 3> channels{true, true, true};
  engine::Owned<engine::Texture> table;
  Ref<FastLUTPostprocess> eyes;
  Ref<ShaderControl::Effect> kept;
};
const RaceTool::Kind kind{[] { return RaceTool::Made(new PictureTool); }};

}  // namespace
}  // namespace KovraEngine
