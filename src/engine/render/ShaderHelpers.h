#pragma once
#include <set>
#include <string>
#include <vector>
#include "engine/render/Camera.h"
#include "engine/render/Shader.h"

// Shared by ShaderWarmup.cpp and ShaderHelpers.cpp. ShaderWarmup.h explains why shaders are compiled ahead.
namespace engine {

// A program to compile, and the kind of picture to draw with it: drivers finish a program separately for each, at its first draw
// call.
struct WarmupStep {
  Ref<Shader> shader;
  std::set<std::string> keywords;  // defined for it
  int samples;                     // samples per pixel of the picture
  Camera::Clear clear;             // what the picture shows where nothing is drawn
};

// ---- in ShaderWarmup.cpp
const std::vector<WarmupStep>& WarmupSteps();  // available after ShaderWarmup::Begin
bool CompileStep(const WarmupStep& step);      // returns false if there was nothing to do

// ---- in ShaderHelpers.cpp

// Processes that compile shaders ahead of the game, so that it finds them in the driver's disk cache.
struct ShaderHelpers {
  static void Fork();   // creates them; before the program has threads or a window
  static void Start();  // tells them the quality level, or ends them if there is a graphics card: its driver doesn't need them

  enum class Progress {
    NoHelper,  // the game has to compile the step by itself
    Compiling,
    Done,
  };
  static Progress ProgressOf(size_t step);  // step: index in WarmupSteps()

  static void End();  // waits until the processes have ended; may be called repeatedly
};

}  // namespace engine
