/*
 * Loads each template and each animator file that the assets list, so that a broken one is
 * reported with its path.
 */
#include <gtest/gtest.h>
#include "engine/animation/Animator.h"
#include "engine/core/Assets.h"
#include "engine/core/Value.h"
#include "engine/interface/Template.h"

using namespace engine;

TEST(Templates, AllCanBeLoaded) {
  for (const std::string& path : Templates::All()) EXPECT_NO_THROW(Templates::Load(path)) << path;
}

TEST(Animators, AllCanBeLoaded) {
  for (const std::string& file : ListAssets("animators", ".json"))
    EXPECT_NO_THROW(AnimatorController::Read(file, ReadJson(ReadAsset(file)))) << file;
}
