/*
 * Keeps a list of the readouts that registered themselves, and shows those that the option asks
 * for. The option's handler only looks up the names and stores the readouts found; the per-frame
 * callback shows them later and empties the store, so that none is added twice for one request.
 * The functions at the end give the panels a common window style and a sorted list of counts.
 */
#include "tools/readouts/Readout.h"
#include <algorithm>
#include "engine/core/Frame.h"
#include "engine/core/Option.h"

using namespace engine;

// The readouts form a linked list, which needs no initialisation: they register before main(), in any order.
static const Readout* firstReadout = nullptr;

// Puts this readout at the head of the list and links it to the former head, without allocating
// memory.
Readout::Readout(const char* name, void (*show)()) : show(show), name(name), next(std::exchange(firstReadout, this)) {}

const Readout* Readout::Find(std::string_view name) {
  const Readout* readout = firstReadout;
  while (readout && readout->name != name) readout = readout->next;
  return readout;
}

static std::vector<const Readout*> requestedReadouts;  // shown once the world exists
static const Option readoutOption("readout", "NAME",
    "shows measurements over the game: fps, memory, renderers, touches or marks;\n"
    "benchmark sends them to another computer",
    [](const std::string& name) {
      const Readout* readout = Readout::Find(name);
      if (!readout) throw std::invalid_argument("unknown readout: " + name);
      // Repeating the option with other names shows several readouts together.
      requestedReadouts.push_back(readout);
    });
static const EveryFrame showRequested([] {
  for (const Readout* readout : std::exchange(requestedReadouts, {})) readout->show();
});

// ---- for the panels

bool BeginOverlay(const char* title, ImVec2 corner, ImGuiWindowFlags extraFlags) {
  const ImVec2 size = ImGui::GetIO().DisplaySize;
  // The corner also serves as the pivot, which keeps the window on the screen: with {1, 0}, its
  // upper right corner lies on that of the screen.
  ImGui::SetNextWindowPos(ImVec2(corner.x * size.x, corner.y * size.y), ImGuiCond_Always, corner);
  ImGui::SetNextWindowBgAlpha(.85f);
  return ImGui::Begin(title, nullptr,
      ImGuiWindowFlags_NoDecoration | ImGuiWindowFlags_AlwaysAutoResize | ImGuiWindowFlags_NoFocusOnAppearing | extraFlags);
}

void ListCounts(const std::map<std::string, int>& counts) {
  std::vector<std::pair<std::string, int>> rows(counts.begin(), counts.end());
  // The map delivers the names in alphabetical order, and the stable sort keeps that order among
  // equal counts.
  std::ranges::stable_sort(rows, std::greater(), &std::pair<std::string, int>::second);
  ImGui::BeginChild("rows", ImVec2(ImGui::GetFontSize() * 24, ImGui::GetFontSize() * 20));
  for (auto& [name, count] : rows) ImGui::Text("%5d  %s", count, name.c_str());
  ImGui::EndChild();
}
