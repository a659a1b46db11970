/*
 * Loads each template and reports its fault, without stopping at the first one.
 */
#include "engine/interface/Template.h"
#include <gtest/gtest.h>
using namespace engine;

TEST(Templates, AllAreWithoutFault) {
  for (const std::string& path : Templates::All())
    try { Templates::Load(path); } catch (const std::exception& fault) { ADD_FAILURE() << fault.what(); }
}
