#include <gtest/gtest.h>
#include "engine/animation/Animator.h"
#include "engine/core/Assets.h"
#include "engine/core/Value.h"
#include "engine/interface/Template.h"
using namespace engine;

TEST(Templates, AllCanBeLoaded) {
  for (const std::string& path : Templates::All()) {
    try {
      Templates::Load(path);
    } catch (const std::exception& fault) {
      ADD_FAILURE() << fault.what();
    }
  }
}

TEST(Animators, AllCanBeLoaded) {
  for (const std::string& file : ListAssets("animators", ".json")) {
    try {
      AnimatorController::Read(file, ReadJson(ReadAsset(file)));
    } catch (const std::exception& fault) {
      ADD_FAILURE() << fault.what();
    }
  }
}
