/*
 * Checks which value of a uniform reaches the screen and how shaders are compiled. The property
 * tests draw a square and read the colour in the middle of the picture: a global value replaces
 * the shader's default, a material's value replaces the global one, and a property block replaces
 * the material's. The compiling tests read the log instead, where faults in shaders are reported.
 */
#include "tests/engine/render/DrawingTest.h"
using namespace engine;

// ---- properties

// A square in the colour _Tone, which is blue by default.
struct PropertyTest : DrawingTest {
  const Vector4 red{1, 0, 0, 1}, green{0, 1, 0, 1};
  // Shader, material and square must stay in this order, since each is created with the address of
  // the one before.
  Shader shader{"Tone", "Tone.frag", ShaderThatReturns("vec4(_Tone.rgb, 1)", "uniform vec4 _Tone = vec4(0, 0, 1, 1);")};
  Owned<Material> material = Material::Create(&shader);
  Ref<MeshRenderer> square = AddSquare({0, 0, .6f}, material.get());

  PropertyTest() { AddCamera(); }

  // Returns the strongest channel. The colour on the screen isn't pure, since exposure and tone mapping change it.
  static std::string ShownTone() {
    constexpr int strong = 128;
    const uint32_t color = DrawMiddleColor();
    if (RedOf(color) > strong) return "red";
    return GreenOf(color) > strong ? "green" : "blue";
  }
};

TEST_F(PropertyTest, GlobalValuesOverrideTheShadersDefaults) {
  EXPECT_EQ(ShownTone(), "blue");
  ShaderGlobals().SetVector("_Tone", red);
  EXPECT_EQ(ShownTone(), "red");
}

TEST_F(PropertyTest, MaterialsOverrideGlobalValues) {
  ShaderGlobals().SetVector("_Tone", red);
  material->SetVector("_Tone", green);
  EXPECT_EQ(ShownTone(), "green");
}

TEST_F(PropertyTest, PropertyBlocksOverrideMaterials) {
  material->SetVector("_Tone", green);
  PropertyBlock block;
  block.SetVector("_Tone", red);
  square->SetPropertyBlock(block);
  EXPECT_EQ(ShownTone(), "red");
  // An empty block takes the override away, so the material's green shows again.
  square->SetPropertyBlock({});
  EXPECT_EQ(ShownTone(), "green");
}

TEST_F(PropertyTest, PropertyBlocksAreCopied) {
  PropertyBlock block;
  block.SetVector("_Tone", green);
  square->SetPropertyBlock(block);
  // The square must keep the green it was given, although the caller's block is now red.
  block.SetVector("_Tone", red);
  EXPECT_EQ(ShownTone(), "green");
}

// ---- compiling

TEST_F(DrawingTest, EveryShaderCompiles) {
  const world::CapturedLog log;
  for (const bool hasGraphicsCard : {false, true}) {
    Display::emulatesGpu = hasGraphicsCard;
    for (const std::string& name : Shader::Names()) {
      // Compiles the shader with all features, and then without those that global keywords disable.
      Shader::SetGlobalKeywords(0);
      Shader::Find(name)->CompileWithAllKeywords();
      Shader::SetGlobalKeywords(Shader::NoClouds | Shader::NoHalo | Shader::HardShadows | Shader::NoLamps | Shader::NoBlur);
      Shader::Find(name)->CompileAllKinds();
    }
    // Without this, the second round could reuse programs of the first and wouldn't test the other
    // setting of emulatesGpu.
    Shader::ForgetProgramsOfAllShaders();
  }
  EXPECT_THAT(log.lines, testing::IsEmpty());
}

TEST_F(DrawingTest, AFaultInAShaderNamesItsPlaceAndTheDefaultShaderIsDrawn) {
  const world::CapturedLog log;
  const std::string text =
      "#include frame.glsl\n"
      "out vec4 result;\n"
      "\n"
      "void main() { result = nothing; }\n";
  Shader shader("Broken", "shaders/broken.frag", text);
  const Owned<Material> material = Material::Create(&shader);
  AddCamera();
  AddSquare({0, 0, .6f}, material.get());
  EXPECT_NE(DrawMiddleColor(), 0u);
  EXPECT_THAT(log.lines, testing::ElementsAre(testing::HasSubstr("shaders/broken.frag:4"))) << "it is logged once, not each frame";
}
