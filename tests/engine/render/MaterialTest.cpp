/*
 * Checks how a material stores its values and what it takes from its shader. The shader's text
 * declares the defaults and decides which properties exist, while values set on a material stay
 * with that material, through a copy or a change of shader.
 */
#include "engine/render/Material.h"
#include "engine/render/Shader.h"
#include "tests/World.h"
using namespace engine;

struct MaterialTest : testing::Test {
  // Has to be declared before the material, which is created from its address: members are
  // initialised in this order and destroyed in reverse.
  Shader glow{"Glow", "Glow.frag", "uniform float _Strength = 1;\nuniform vec4 _Tint;\n"};
  Owned<Material> paint = Material::Create(&glow);
};

TEST_F(MaterialTest, HasTheDefaultsOfItsShader) {
  EXPECT_EQ(paint->GetFloat("_Strength"), 1);
  EXPECT_TRUE(paint->HasProperty("_Tint"));
  EXPECT_FALSE(paint->HasProperty("_Unknown"));
}

TEST_F(MaterialTest, NeedsAnExistingShader) { EXPECT_FALSE(Material::Create("No such shader")); }

TEST_F(MaterialTest, ACopyHasItsOwnValues) {
  paint->SetFloat("_Strength", .1f);
  const Owned<Material> copy = paint->Copy();
  EXPECT_EQ(copy->GetFloat("_Strength"), .1f);
  copy->SetFloat("_Strength", 2);
  EXPECT_EQ(paint->GetFloat("_Strength"), .1f);
}

TEST_F(MaterialTest, KeepsItsValuesWithAnotherShader) {
  paint->SetFloat("_Strength", .1f);
  paint->SetShader(Shader::Find("Copy"));
  EXPECT_EQ(paint->GetFloat("_Strength"), .1f);
  // HasProperty asks the current shader, whereas GetFloat still finds the stored .1.
  EXPECT_FALSE(paint->HasProperty("_Strength"));
}

TEST_F(MaterialTest, StoresATexturesScaleAndOffsetTogether) {
  paint->SetTextureOffset("_DecalMap", {3, 4});
  const Vector4 scaleAndOffset = paint->GetVector("_DecalMap_ST");
  // Only the offset was set, so the scale in x and y is still 1.
  EXPECT_EQ(scaleAndOffset, Vector4(1, 1, 3, 4));
}

TEST_F(MaterialTest, SortsItsKeywordsAndKeepsEachOnce) {
  paint->SetKeywords({"B", "A", "B"});
  EXPECT_EQ(paint->Keywords(), (std::vector<std::string>{"A", "B"}));
  EXPECT_EQ(paint->Copy()->Keywords(), paint->Keywords());
}
