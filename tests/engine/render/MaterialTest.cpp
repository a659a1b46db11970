#include "engine/render/Material.h"
#include "engine/render/Shader.h"
#include "tests/World.h"
using namespace engine;

TEST(Material, HasTheDefaultsOfItsShader) {
  const Owned<Material> paint = Material::Create("Kovra/Post Effects/Exposure");
  ASSERT_TRUE(paint);
  EXPECT_EQ(paint->GetFloat("_Strength"), 1);
  EXPECT_TRUE(paint->HasProperty("_Blend"));
  EXPECT_FALSE(Material::Create("No such shader"));
}

TEST(Material, KeepsExactValuesThroughACopyAndAnotherShader) {
  const Owned<Material> paint = Material::Create("Kovra/Post Effects/Exposure");
  paint->SetFloat("_Strength", 0.1f);
  paint->SetTextureOffset("_DecalMap", {3, 4});
  const Owned<Material> copy = paint->Copy();
  copy->SetShader(Shader::Find("Copy"));
  EXPECT_EQ(copy->GetFloat("_Strength"), 0.1f);
  EXPECT_EQ(copy->GetVector("_DecalMap_ST"), Vector4(1, 1, 3, 4));  // scale, then offset
  EXPECT_FALSE(copy->HasProperty("_Blend"));
  copy->SetFloat("_Strength", 2);
  EXPECT_EQ(paint->GetFloat("_Strength"), 0.1f) << "the original changed with its copy";
}

TEST(Material, SortsItsKeywordsAndKeepsEachOnce) {
  Owned<Material> paint = Material::Create("Surface");
  paint->SetKeywords({"B", "A", "B"});
  EXPECT_EQ(paint->Keywords(), (std::vector<std::string>{"A", "B"}));
  EXPECT_EQ(paint->Copy()->Keywords(), paint->Keywords());
}
