#pragma once
#include "engine/core/Frame.h"
#include "engine/render/Display.h"

// Opens a display without a window for as long as this object exists. Declare it before all variables that own graphics resources,
// such as textures: these and the scene have to be destroyed before the display closes.
struct OffscreenDisplay {
  OffscreenDisplay() { engine::Display::Open(engine::Display::Kind::OffScreen); }
  ~OffscreenDisplay() {
    engine::Reset();
    engine::Display::Close();
  }
};
