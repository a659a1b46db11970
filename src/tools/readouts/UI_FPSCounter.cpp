/*
 * Counts frames and prints the current and average frame rate, along with the display's latest
 * rendering figures, memory use and network progress. Draw is the entry point: it calls Count,
 * which refreshes the two rates at most every half second, and then prints whatever values are
 * stored. The text goes to the ImGui window that is open at the time, so the caller must have
 * begun one, as the panel at the end does.
 */
#include "tools/readouts/UI_FPSCounter.h"
#include "engine/interface/DeveloperPanel.h"
#include "engine/net/HttpRequest.h"
#include "engine/render/Display.h"
#include "tools/MegabytesInUse.h"
#include "tools/readouts/Readout.h"

using namespace engine;
using std::chrono::steady_clock;

void UI_FPSCounter::Count() {
  const auto time = steady_clock::now();
  // The first frame starts both clocks, so time before the readout appeared doesn't lower the
  // average.
  if (frames == 0) {
    startTime = time;
    lastUpdate = time;
  }
  ++frames;
  const double elapsed = std::chrono::duration<double>(time - lastUpdate).count();
  if (elapsed < .5) return;  // less often, so that the number is readable
  current = float(double(frames - framesAtLastUpdate) / elapsed);
  // The average covers the whole time since the first call: 3000 frames in 60 s give 50 frames/s,
  // however uneven they were.
  average = float(double(frames) / std::chrono::duration<double>(time - startTime).count());
  lastUpdate = time;
  framesAtLastUpdate = frames;
}

std::string UI_FPSCounter::GetWebRequestOutput() {
  const auto request = HttpRequest::Running();
  if (!request) return "-";
  char text[32];
  // snprintf cuts off text that is too long instead of writing past the buffer.
  std::snprintf(text, sizeof text, "%.2f / %.2f", request->UploadProgress(), request->DownloadProgress());
  return text;
}

static ImVec4 ColorOfFrameRate(float frameRate) {
  if (frameRate > 55) return ImVec4(.4f, 1, .4f, 1);
  if (frameRate > 40) return ImVec4(1, 1, .3f, 1);
  return ImVec4(1, .4f, .4f, 1);
}

void UI_FPSCounter::Draw() {
  Count();
  const Display::Counts& counts = Display::LastCounts();
  // Colours all the lines up to PopStyleColor, which must match this call, or the colour would
  // spread to later widgets.
  ImGui::PushStyleColor(ImGuiCol_Text, ColorOfFrameRate(current));
  ImGui::Text("FPS: %.1f", current);
  ImGui::Text("AVG: %.1f", average);
  ImGui::Text("REN: %.1fms", counts.drawMilliseconds);         // drawing of all cameras and canvases
  ImGui::Text("BAT: %.1fms", counts.preparationMilliseconds);  // preparations for the drawing, such as particles
  ImGui::Text("Draws: %d, %dk triangles", counts.draws, counts.triangles / 1000);
  ImGui::Text("MEM: %.1f MB", MegabytesInUse());
  ImGui::Text("WEB: %s", GetWebRequestOutput().c_str());
  ImGui::PopStyleColor();
}

namespace {
class PerformanceReadout : public DeveloperPanel {
 public:
  void Draw() override {
    if (BeginOverlay("performance", ImVec2(0, 1))) counter.Draw();
    ImGui::End();
  }

 private:
  UI_FPSCounter counter;
};
const Readout frameRate("fps", &AddReadout<PerformanceReadout>);
}  // namespace
