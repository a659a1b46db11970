#include "tools/Readouts.h"
#include <imgui/imgui.h>
#include <malloc.h>
#include "engine/core/Program.h"
#include "engine/core/Frame.h"
#include "engine/input/Input.h"
#include "engine/net/HttpRequest.h"
#include "engine/render/Display.h"
#include "engine/render/Renderer.h"
#include "engine/storage/Resources.h"

using namespace engine;
using std::chrono::steady_clock;

// Without a frame: lines over the picture, which take no touches.
static bool BeginLines(const char* title, ImVec2 corner, ImGuiWindowFlags others = ImGuiWindowFlags_NoInputs) {
  const ImVec2 size = ImGui::GetIO().DisplaySize;
  ImGui::SetNextWindowPos(ImVec2(corner.x * size.x, corner.y * size.y), ImGuiCond_Always, corner);
  ImGui::SetNextWindowBgAlpha(.6f);
  return ImGui::Begin(title, nullptr, ImGuiWindowFlags_NoDecoration | ImGuiWindowFlags_AlwaysAutoResize | ImGuiWindowFlags_NoFocusOnAppearing | others);
}

// ---- frame rate

void UI_FPSCounter::Count() {
  const auto time = steady_clock::now();
  if (!frames++) begun = last = time;
  const double since = std::chrono::duration<double>(time - last).count();
  if (since < .5) return;                              // a number that can be read
  now = float(double(frames - framesBefore) / since), average = float(double(frames) / std::chrono::duration<double>(time - begun).count());
  last = time, framesBefore = frames;
}

void UI_FPSCounter::Draw() {
  Count();
  const ImVec4 colour = now > 55 ? ImVec4(.4f, 1, .4f, 1) : now > 40 ? ImVec4(1, 1, .3f, 1) : ImVec4(1, .4f, .4f, 1);
  const Display::Counts& drawn = Display::Last();
  ImGui::TextColored(colour, "FPS: %.1f\nAVG: %.1f\nREN: %.1fms, %d draws, %dk triangles\nMEM: %.1f MB\nWEB: %s", now, average, drawn.milliseconds,
                     drawn.draws, drawn.triangles / 1000, double(mallinfo2().uordblks) / 1e6, HttpRequest::IsAnyRunning() ? "waits" : "-");
}

void PerformanceReadout::Draw() {
  if (BeginLines("performance", ImVec2(0, 1))) counter.Draw();
  ImGui::End();
}

// ---- touches

void TouchInputDebugInfo::Draw() {
  if (BeginLines("touches", ImVec2(1, 1))) {
    ImGui::Text("touchCount = %zu", Input::Touches().size());
    for (const Touch& touch : Input::Touches())
      ImGui::Text("Touch %d  %s  (%.0f, %.0f)", touch.id, std::string(EnumNames<TouchPhase>::Of(touch.phase)).c_str(), touch.position.x, touch.position.y);
  }
  ImGui::End();
}

// ---- what is there

static void ListCounts(const std::map<std::string, int>& counts) {
  std::vector<std::pair<int, std::string_view>> rows;
  for (auto& [name, count] : counts) rows.push_back({-count, name});
  std::ranges::sort(rows);
  ImGui::BeginChild("rows", ImVec2(ImGui::GetFontSize() * 24, ImGui::GetFontSize() * 20));
  for (auto& [count, name] : rows) ImGui::Text("%5d  %.*s", -count, int(name.size()), name.data());
  ImGui::EndChild();
}

void VisibleRenderers::Draw() {
  if (BeginLines("renderers", ImVec2(1, 0), 0)) {
    std::map<std::string, int> visible;
    int count = 0;
    const std::vector<Ref<Renderer>> all = SceneObject::AllInScenes<Renderer>();
    for (const Ref<Renderer>& renderer : all) if (renderer->IsVisible()) ++visible[renderer->object->name], ++count;
    ImGui::Text("Total Renderers = %zu.  Visible Renderers = %d", all.size(), count);
    ListCounts(visible);
  }
  ImGui::End();
}

void MemoryDebug::Draw() {
  if (BeginLines("memory", ImVec2(1, 0), 0)) {
    std::map<std::string, int> kinds;
    const std::vector<Ref<Component>> all = SceneObject::AllInScenes<Component>(true);
    for (const Ref<Component>& component : all) ++kinds[ClassName(typeid(*component))];
    ImGui::Text("%.1f MB in use, %zu components", double(mallinfo2().uordblks) / 1e6, all.size());
    if (ImGui::Button("Unload Assets")) Resources::UnloadUnused();
    ListCounts(kinds);
  }
  ImGui::End();
}

// ---- the option

template <class T> static void Show() {
  Ref<SceneObject> object = SceneObject::Create("Readout");
  object->KeepAcrossScenes();
  object->Add<T>();
}
static constexpr std::pair<std::string_view, void (*)()> readouts[] = {
    {"fps", &Show<PerformanceReadout>}, {"touches", &Show<TouchInputDebugInfo>}, {"renderers", &Show<VisibleRenderers>}, {"memory", &Show<MemoryDebug>}};

static std::vector<void (*)()> asked;                  // until the world stands
static const Option readout("readout", "NAME", "shows how it runs, over the game: fps, touches, renderers or memory", [](const std::string& name) {
  const auto found = std::ranges::find(readouts, std::string_view(name), &std::pair<std::string_view, void (*)()>::first);
  if (found == std::end(readouts)) throw std::invalid_argument("there is no readout " + name);
  asked.push_back(found->second);
});
static const EveryFrame show([] { for (auto* call : std::exchange(asked, {})) call(); });
