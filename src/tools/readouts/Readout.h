#pragma once
#include <imgui/imgui.h>
#include <map>
#include <string>
#include "engine/core/Scene.h"

// A display of measurements over the running game, shown by the option --readout NAME. Readouts register themselves; define one as
// a static in its source file: static const Readout touches("touches", &AddReadout<TouchInputDebugInfo>);
class Readout {
 public:
  Readout(const char* name, void (*show)());

  static const Readout* Find(std::string_view name);  // null if there is none
  void (*const show)();

 private:
  const char* name;
  const Readout* next;  // linked list of all readouts
};

// Adds a DeveloperPanel to the game, for as long as it runs.
template <class Panel> void AddReadout() {
  const engine::Ref<engine::SceneObject> object = engine::SceneObject::Create("Readout");
  object->KeepAcrossScenes();
  object->Add<Panel>();
}

// ---- for the panels

// Begins a window without a frame. Its text overlays the picture. By default, the window ignores input. corner: {0, 0} is the upper
// left corner of the screen, {1, 1} the lower right corner; {0, .5f} is the middle of the left edge
bool BeginOverlay(const char* title, ImVec2 corner, ImGuiWindowFlags extraFlags = ImGuiWindowFlags_NoInputs);
void ListCounts(const std::map<std::string, int>& counts);  // the highest first
