#include <gtest/gtest.h>
#include <algorithm>
#include "engine/render/ShaderText.h"

using engine::Preprocess;

namespace {

constexpr const char* text = R"(#line 1
uniform vec4 _Color;   // a comment, which is removed
layout(std140) uniform Frame { vec3 eye; };

float Lamp(float far) {
#ifndef NO_LAMPS
  return 1.0 / far;
#endif
  return 0.0;
}
float Near() { return Lamp(2.0); }
#if defined(ROAD) || defined(TRACK)
void main() { result = _Color * Near(); }
#elif defined(SNOW)
void main() { result = vec4(1); }
#else
void main() { result = vec4(0); }
#endif
)";

TEST(ShaderText, KeepsTheBranchAndTheFunctionsThatRun) {
  const std::string road = Preprocess(text, {"ROAD"}), snow = Preprocess(text, {"SNOW"});
  EXPECT_NE(road.find("1.0 / far"), road.npos);
  EXPECT_EQ(road.find("vec4(1)"), road.npos);
  EXPECT_EQ(snow.find("Lamp"), snow.npos) << "nothing calls Lamp in this branch";
  EXPECT_NE(snow.find("uniform Frame"), snow.npos);
  EXPECT_NE(Preprocess(text, {}).find("vec4(0)"), std::string::npos);
  EXPECT_EQ(std::ranges::count(road, '\n'), std::ranges::count(std::string_view(text), '\n')) << "lines must keep their numbers";
}

TEST(ShaderText, IsTheSameWhereAKeywordMakesNoDifference) {
  EXPECT_EQ(Preprocess(text, {"SNOW"}), Preprocess(text, {"SNOW", "NO_LAMPS"}));
  EXPECT_NE(Preprocess(text, {"TRACK"}), Preprocess(text, {"TRACK", "NO_LAMPS"}));
}

}  // namespace
