/*
 * Measures the frame rate by counting calls of Draw against a monotonic clock, and shows it with
 * rendering times, memory and network progress. Draw counts first and then prints, so it must be
 * called exactly once per frame: a second call would double the rate. The panel at the end owns
 * one counter and registers itself under the name fps.
 */
#include "tools/readouts/FrameRate.h"
#include "engine/interface/DeveloperPanel.h"
#include "engine/net/HttpRequest.h"
#include "engine/render/Display.h"
#include "tools/readouts/Readout.h"

using namespace engine;
using std::chrono::steady_clock;

void UI_FPSCounter::Count() {
  const auto time = steady_clock::now();
  // On the first call both times equal the present, so the elapsed time is 0 and the return below
  // comes before any division.
  if (frames == 0) startTime = lastUpdate = time;
  ++frames;
  const double elapsed = std::chrono::duration<double>(time - lastUpdate).count();
  if (elapsed < .5) return;  // less often, so that the number is readable
  // Only the frames since the last update count here: 30 more frames in 0.5 s give 60 frames/s.
  current = float(double(frames - framesAtLastUpdate) / elapsed);
  average = float(double(frames) / std::chrono::duration<double>(time - startTime).count());
  lastUpdate = time;
  framesAtLastUpdate = frames;
}

// Returns the progress of the current request's upload and download.
std::string UI_FPSCounter::GetWebRequestOutput() {
  const auto request = HttpRequest::Running();
  if (!request) return "-";
  char text[32];
  std::snprintf(text, sizeof text, "%.2f / %.2f", request->UploadProgress(), request->DownloadProgress());
  return text;
}

// The limits are exclusive: exactly 55 is yellow and exactly 40 is red. The initial 0 is red too,
// until the first half second has passed.
static ImVec4 ColorOfFrameRate(float frameRate) {
  if (frameRate > 55) return ImVec4(.4f, 1, .4f, 1);
  if (frameRate > 40) return ImVec4(1, 1, .3f, 1);
  return ImVec4(1, .4f, .4f, 1);
}

void UI_FPSCounter::Draw() {
  Count();
  const Display::Counts& counts = Display::LastCounts();
  // REN: drawing of all cameras; BAT: preparations for it, such as particles; WEB: progress of upload and download
  ImGui::TextColored(ColorOfFrameRate(current),
      "FPS: %.1f\nAVG: %.1f\nREN: %.1fms\nBAT: %.1fms\nDraws: %d, %dk triangles\nMEM: %.1f MB\nWEB: %s", current, average,
      counts.drawMilliseconds, counts.preparationMilliseconds, counts.draws, counts.triangles / 1000, MegabytesInUse(),
      GetWebRequestOutput().c_str());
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
