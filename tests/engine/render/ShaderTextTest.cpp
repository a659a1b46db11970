/*
 * Checks how Preprocess turns shader text and a set of defined names into the text to compile. It
 * resolves the conditions, then drops comments and the functions that main doesn't reach. All
 * tests use the same text and look for pieces of it in the result, or compare two results.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <algorithm>
#include "engine/render/ShaderText.h"

using engine::Preprocess;
using testing::HasSubstr, testing::Not;

static const std::string shaderText = R"(#line 1
uniform vec4 _Color;   // a comment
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

TEST(ShaderText, KeepsTheBranchWhoseConditionIsTrue) {
  EXPECT_THAT(Preprocess(shaderText, {"TRACK"}), HasSubstr("result = _Color * Near()"));
  EXPECT_THAT(Preprocess(shaderText, {"SNOW"}), HasSubstr("result = vec4(1)"));
  EXPECT_THAT(Preprocess(shaderText, {}), HasSubstr("result = vec4(0)"));
  // ROAD already makes the first condition true, so the branch for SNOW is skipped although SNOW
  // is defined too.
  EXPECT_THAT(Preprocess(shaderText, {"ROAD", "SNOW"}), Not(HasSubstr("vec4(1)"))) << "only the first true condition counts";
}

TEST(ShaderText, RemovesFunctionsThatMainDoesntNeed) {
  const std::string road = Preprocess(shaderText, {"ROAD"}), snow = Preprocess(shaderText, {"SNOW"});
  EXPECT_THAT(road, HasSubstr("float Lamp")) << "main calls Near, which calls Lamp";
  EXPECT_THAT(snow, Not(HasSubstr("Lamp")));
  EXPECT_THAT(snow, HasSubstr("uniform Frame { vec3 eye; };")) << "a uniform block isn't a function";
}

TEST(ShaderText, RemovesCommentsButNoLines) {
  const std::string snow = Preprocess(shaderText, {"SNOW"});
  EXPECT_THAT(snow, Not(HasSubstr("comment")));
  // Whatever is removed has to leave its line breaks behind.
  EXPECT_EQ(std::ranges::count(snow, '\n'), std::ranges::count(shaderText, '\n')) << "errors would name the wrong line";
}

TEST(ShaderText, IsTheSameWhereANameMakesNoDifference) {
  // NO_LAMPS changes only the body of Lamp. With SNOW, main doesn't call it, so it is removed and
  // both texts are equal; with TRACK, main reaches it through Near, and the texts differ.
  EXPECT_EQ(Preprocess(shaderText, {"SNOW"}), Preprocess(shaderText, {"SNOW", "NO_LAMPS"}));
  EXPECT_NE(Preprocess(shaderText, {"TRACK"}), Preprocess(shaderText, {"TRACK", "NO_LAMPS"}));
}
