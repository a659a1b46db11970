#include <imgui/imgui.h>
#include "engine/render/Texture.h"
#include "game/race/cameras/CarCamera.h"
#include "game/race/effects/PostEffect.h"
#include "game/race/session/GameEngine.h"
#include "tools/tester/RaceTool.h"

using engine::Color, engine::Ref, engine::Vector3;

namespace KovraEngine {
namespace {

// A kind of colour vision. Each perceived primary colour is a mixture of the actual red, green and blue light, in these shares.
struct ColorVision {
  const char* name;
  Vector3 red;
  Vector3 green;
  Vector3 blue;

  Vector3 Perceive(Vector3 light) const {
    return glm::max(Vector3(glm::dot(red, light), glm::dot(green, light), glm::dot(blue, light)), Vector3(0));
  }
};
constexpr Vector3 luminance{.213f, .715f, .072f};  // share of each primary colour in the brightness, from the standard Rec. 709
// Protanopia and deuteranopia are simulated as by Viénot, Brettel and Mollon (1999), tritanopia with the same method.
constexpr ColorVision colorVisions[] = {
    {.name = "Normal vision", .red = {1, 0, 0}, .green = {0, 1, 0}, .blue = {0, 0, 1}},
    {.name = "Protanopia (no red)", .red = {.112f, .888f, 0}, .green = {.112f, .888f, 0}, .blue = {.004f, -.004f, 1}},
    {.name = "Deuteranopia (no green)", .red = {.293f, .707f, 0}, .green = {.293f, .707f, 0}, .blue = {-.022f, .022f, 1}},
    {.name = "Tritanopia (no blue)", .red = {1, .145f, -.145f}, .green = {0, .859f, .141f}, .blue = {0, .859f, .141f}},
    {.name = "Achromatopsia (no colours)", .red = luminance, .green = luminance, .blue = luminance},
};

struct ColorChannel {
  const char* name;
  const char* keyword;  // shader keyword that shows the channel
};
constexpr ColorChannel colorChannels[] = {
    {.name = "Red", .keyword = "ENABLE_RED_CHANNEL"},
    {.name = "Green", .keyword = "ENABLE_GREEN_CHANNEL"},
    {.name = "Blue", .keyword = "ENABLE_BLUE_CHANNEL"},
};

// Shows the race, except its gauges, as colour-blind players see it, to check that signs and rivals are recognisable. Can also show
// single colour channels.
class PictureTool : public RaceTool {
 public:
  const char* Title() const override { return "Picture"; }
  // Returns to normal vision and all channels. The effects themselves are destroyed with the camera.
  void Reset() override { *this = PictureTool(); }
  void Draw() override {
    const Ref<CarCamera> carCamera = GameEngine::Instance()->Camera();
    if (!carCamera || !carCamera->Camera()) return;
    DrawColorVisions(*carCamera->Camera()->object);
    DrawChannels(*carCamera->Camera()->object);
  }

 private:
  void DrawColorVisions(engine::SceneObject& camera) {
    ImGui::TextUnformatted("Colour vision");
    for (int i = 0; i < int(std::size(colorVisions)); ++i)
      if (ImGui::RadioButton(colorVisions[i].name, &selectedVision, i)) ApplyColorVision(camera, colorVisions[i]);
  }
  void DrawChannels(engine::SceneObject& camera) {
    bool isChanged = false;
    for (size_t i = 0; i < std::size(colorChannels); ++i) {
      if (i) ImGui::SameLine();
      isChanged |= ImGui::Checkbox(colorChannels[i].name, &areChannelsShown[i]);
    }
    if (isChanged) ApplyChannels(camera);
  }

  // Fills a table ("lut") of 17³ colours with their replacements. The effect interpolates between them for each pixel.
  void ApplyColorVision(engine::SceneObject& camera, const ColorVision& vision) {
    constexpr int size = 17;
    constexpr float gamma = 2.2f;  // exponent between displayed values and light
    lut = engine::Texture::Create(size, size, engine::TextureKind::Volume, size);
    lut->wrap = engine::TextureWrap::Clamp;
    lut->filter = engine::TextureFilter::Bilinear;
    for (int b = 0; b < size; ++b)
      for (int g = 0; g < size; ++g)
        for (int r = 0; r < size; ++r) {
          const Vector3 light = glm::pow(Vector3(r, g, b) / float(size - 1), Vector3(gamma));
          const Vector3 displayed = glm::pow(vision.Perceive(light), Vector3(1 / gamma));
          lut->At(r, g, b) = Color{displayed.x, displayed.y, displayed.z}.Packed();
        }
    lut->Changed();

    if (!lutEffect) lutEffect = camera.Add<FastLUTPostprocess>();
    lutEffect->lutTexture = lut.get();
    lutEffect->clampColorRangeTo01 = true;
    lutEffect->Refresh();
  }

  void ApplyChannels(engine::SceneObject& camera) {
    if (!channelEffect) channelEffect = camera.Add<ShaderControl::Effect>();
    channelEffect->keywords.clear();
    for (size_t i = 0; i < std::size(colorChannels); ++i)
      if (areChannelsShown[i]) channelEffect->keywords.push_back(colorChannels[i].keyword);
  }

  int selectedVision = 0;  // index in colorVisions
  std::array<bool, std::size(colorChannels)> areChannelsShown{true, true, true};
  engine::Owned<engine::Texture> lut;
  Ref<FastLUTPostprocess> lutEffect;
  Ref<ShaderControl::Effect> channelEffect;
};
const RaceTool::Registration registration = RaceTool::Register<PictureTool>();

}  // namespace
}  // namespace KovraEngine
