#pragma once
#include "engine/core/Frame.h"
#include "engine/render/Display.h"

// Opens a display without a window for as long as this object exists. Declare it before all variables that own something drawn:
// these have to be destroyed first, and so does the scene.
struct OffscreenDisplay {
  OffscreenDisplay() { engine::Display::Open(engine::Display::Kind::OffScreen); }
  ~OffscreenDisplay() {
    engine::Reset();
    engine::Display::Close();
  }
};
