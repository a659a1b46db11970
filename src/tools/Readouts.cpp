/*
 * Shows measurements over the running game with ImGui, draws debug lines into the world and sends
 * benchmark values over UDP. Control starts at the end of the code: the option looks up a name in
 * a table and queues a function, which a later frame runs to create an object that outlasts scene
 * changes and carries the readout's component. The Draw methods gather most values anew, so little
 * is kept between calls: frame counters, taps, the chosen page, the search text and a static list
 * of lines that is filled through a hook. Destroying everything and restarting are routines, as
 * they have to wait for other work.
 */
#include "tools/Readouts.h"
#include <arpa/inet.h>
#include <malloc.h>
#include <sys/socket.h>
#include <unistd.h>
#include "core/ExtensionsGizmos.h"
#include "engine/core/Core.h"
#include "engine/core/Program.h"
#include "engine/net/HttpRequest.h"
#include "engine/render/Camera.h"
#include "engine/render/Display.h"
#include "engine/render/Renderer.h"
#include "engine/render/Texture.h"
#include "engine/sound/AudioHost.h"
#include "engine/sound/Sound.h"
#include "engine/storage/Resources.h"
#include "engine/storage/Settings.h"
#include "engine/window/Window.h"
#include "tools/DebugDraw.h"
#include "tools/Fields.h"

using namespace engine;
using std::chrono::steady_clock;

// Begins a window without a frame, whose text overlays the picture and ignores input.
static bool BeginOverlay(const char* title, ImVec2 corner, ImGuiWindowFlags extraFlags = ImGuiWindowFlags_NoInputs) {
  const ImVec2 size = ImGui::GetIO().DisplaySize;
  // The corner is both the place on the display, as a fraction of its size, and the pivot of the
  // window. (1, 0) thus puts the window's top right corner into that of the display, and (0, .5)
  // centres it vertically at the left edge.
  ImGui::SetNextWindowPos(ImVec2(corner.x * size.x, corner.y * size.y), ImGuiCond_Always, corner);
  ImGui::SetNextWindowBgAlpha(.85f);
  return ImGui::Begin(title, nullptr,
      ImGuiWindowFlags_NoDecoration | ImGuiWindowFlags_AlwaysAutoResize | ImGuiWindowFlags_NoFocusOnAppearing | extraFlags);
}

// ---- frame rate

void UI_FPSCounter::Count() {
  const auto time = steady_clock::now();
  // The first call only sets the starting times: its elapsed time is 0, so it returns below.
  if (frames == 0) startTime = lastUpdate = time;
  ++frames;
  const double elapsed = std::chrono::duration<double>(time - lastUpdate).count();
  // Returning leaves lastUpdate and framesAtLastUpdate as they are, so frames add up until half a
  // second has passed. 30 more frames in .5 s give a current rate of 60.
  if (elapsed < .5) return;  // less often, so that the number is readable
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

// The limits themselves belong to the lower colour: exactly 55 is yellow and exactly 40 is red.
static ImVec4 ColorOfFrameRate(float frameRate) {
  if (frameRate > 55) return ImVec4(.4f, 1, .4f, 1);
  if (frameRate > 40) return ImVec4(1, 1, .3f, 1);
  return ImVec4(1, .4f, .4f, 1);
}

void UI_FPSCounter::Draw() {
  // Drawing is also what counts a frame, so a second Draw within the same frame would double the
  // rate.
  Count();
  const Display::Counts& counts = Display::LastCounts();
  ImGui::TextColored(ColorOfFrameRate(current),
      "FPS: %.1f\nAVG: %.1f\nREN: %.1fms\nBAT: %.1fms\nDraws: %d, %dk triangles\nMEM: %.1f MB\nWEB: %s", current, average,
      counts.drawMilliseconds, counts.preparationMilliseconds, counts.draws, counts.triangles / 1000,
      double(mallinfo2().uordblks) / 1e6, GetWebRequestOutput().c_str());
}

void PerformanceReadout::Draw() {
  if (BeginOverlay("performance", ImVec2(0, 1))) counter.Draw();
  // ImGui requires End() even if Begin() returned false, so it stands outside the condition here
  // and in the other readouts.
  ImGui::End();
}

// ---- touches

void TouchInputDebugInfo::Draw() {
  if (BeginOverlay("touches", ImVec2(1, 1))) {
    ImGui::Text("touchSupported = %s\ntouchCount = %zu", Window::HasNoTouchscreen() ? "False" : "True", Input::Touches().size());
    for (const Touch& touch : Input::Touches())
      ImGui::Text("Touch %d  %s  %s  tapCount = %d  (%.0f, %.0f)", touch.id, touch.id ? "Direct" : "Mouse",
          std::string(EnumNames<TouchPhase>::Of(touch.phase)).c_str(), CountTaps(touch), touch.position.x, touch.position.y);
  }
  ImGui::End();
}

int TouchInputDebugInfo::CountTaps(const Touch& touch) {
  constexpr float maxPause = .3f, maxDistance = 50;  // maxPause: s; maxDistance: pixels
  Tap& lastTap = taps[touch.id];
  // An unchanged time means that this touch was counted in an earlier call. Without this check, a
  // finger that rests on the screen would count as a new tap in each frame.
  if (touch.time == lastTap.time) return lastTap.count;
  // Both limits refer to the previous tap, not to the first of the series. Touches of one id at
  // the same place at 1.0, 1.2 and 1.6 s count 1, 2 and 1 again, as the last pause is longer than
  // .3 s.
  const bool isRepeated = touch.time - lastTap.time < maxPause && Distance(touch.position, lastTap.position) < maxDistance;
  lastTap = {touch.time, touch.position, isRepeated ? lastTap.count + 1 : 1};
  return lastTap.count;
}

// ---- contents of the scene

static void ListCounts(const std::map<std::string, int>& counts) {
  std::vector<std::pair<int, std::string_view>> rows;
  // Negated counts let the plain ascending sort put the largest first and equal ones in the order
  // of their names: Lamp 9, Car 5, Tree 5. The views point into the keys of the map, which has to
  // outlive the rows.
  for (auto& [name, count] : counts) rows.push_back({-count, name});
  std::ranges::sort(rows);
  ImGui::BeginChild("rows", ImVec2(ImGui::GetFontSize() * 24, ImGui::GetFontSize() * 20));
  for (auto& [count, name] : rows) ImGui::Text("%5d  %.*s", -count, int(name.size()), name.data());
  ImGui::EndChild();
}

void VisibleRenderers::Draw() {
  if (BeginOverlay("renderers", ImVec2(1, 0), /*extraFlags=*/0)) {
    std::map<std::string, int> visible;
    int count = 0;
    const std::vector<Ref<Renderer>> all = SceneObject::AllInScenes<Renderer>();
    for (const Ref<Renderer>& renderer : all)
      if (renderer->IsVisible()) {
        // Objects with the same name share a row, so the list shows which kind of object is
        // frequent.
        ++visible[renderer->object->name];
        ++count;
      }
    ImGui::Text("Total Renderers = %zu.  Visible Renderers = %d", all.size(), count);
    ListCounts(visible);
  }
  ImGui::End();
}

// ---- memory

static double MegabytesInUse() { return double(mallinfo2().uordblks) / 1e6; }
static void LogMemory(const std::string& occasion) {
  char text[32];
  std::snprintf(text, sizeof text, ": %.1f MB in use", MegabytesInUse());
  LogInfo(occasion + text);
}

// The first check matters if there is no main camera: an object without a camera would otherwise
// compare equal to it.
static bool IsMainCamera(SceneObject& object) { return object.Get<Camera>() && object.Get<Camera>() == Camera::Main(); }

Routine MemoryDebug::DestroyAll() {
  co_await EndOfFrame();
  std::vector<Ref<SceneObject>> roots;
  // Collects the roots before destroying any, so that the loop below doesn't depend on a list that
  // changes meanwhile. The readout's own object is spared there, as it runs this routine.
  for (auto& root : SceneObject::Roots()) roots.push_back(root.get());
  // Sound stays, since it can only be started once per run.
  for (auto& root : roots)
    if (root && root != object && !IsMainCamera(*root) && !root->Get<AudioHost>()) root->Destroy();
  // Comes after the destruction, as assets that the objects still used would not count as unused.
  // The log waits for it too, so that the number shows the result.
  Wait unload = Resources::UnloadUnused();
  co_await unload;
  LogMemory("MemoryScene::Deleted All");
}
Routine MemoryDebug::CleanMemory() {
  LogMemory("MemoryScene::CleanMemory");
  Routine destroy = DestroyAll();
  // The scene may only be loaded once this has finished, or its new objects could be among those
  // destroyed.
  co_await destroy;
  LogInfo("MemoryScene::Loading Splash Scene");
  Scenes::Load("Splash");
}

// Lists the root objects, the largest first, with controls to hide or destroy them.
void MemoryDebug::DrawObjects() {
  std::vector<std::pair<size_t, Ref<SceneObject>>> roots;
  for (auto& root : SceneObject::Roots())
    roots.push_back({root->All<Component>(Scope::Descendants, Inactive::Include).size(), root.get()});
  // The size is a number of components, not bytes. Only it is compared, so the order of equal
  // roots is unspecified.
  std::ranges::sort(roots, std::greater(), &std::pair<size_t, Ref<SceneObject>>::first);
  if (ImGui::Button("Hide all but the camera"))
    for (auto& [size, root] : roots)
      if (root != object && !IsMainCamera(*root)) root->SetActive(false);
  ImGui::SameLine();
  if (ImGui::Button("Show all"))
    for (auto& [size, root] : roots) root->SetActive(true);
  ImGui::BeginChild("objects", ImVec2(ImGui::GetFontSize() * 24, ImGui::GetFontSize() * 20));
  for (size_t i = 0; i < roots.size(); ++i) {
    auto& [size, root] = roots[i];
    // The labels are the same in each row, so the index is what tells ImGui the checkboxes and
    // buttons apart.
    ImGui::PushID(int(i));
    bool isOn = root->IsSwitchedOn();
    if (ImGui::Checkbox("##on", &isOn)) root->SetActive(isOn);
    ImGui::SameLine();
    const bool isDestroyed = root != object && ImGui::SmallButton("Destroy");
    if (root != object) ImGui::SameLine();
    ImGui::Text("%5zu  %s", size, root->name.c_str());
    ImGui::PopID();
    // Destroys only after the row is complete, because its text still reads the object's name. The
    // loop runs over a local list, which the destruction doesn't shorten.
    if (isDestroyed) {
      root->Destroy();
      Resources::UnloadUnused();
    }
  }
  ImGui::EndChild();
}

// Returns the size of an asset's pixels, vertices or samples; for a template, that of all its meshes; 0 for others.
static size_t BytesOf(Object& asset) {
  // An estimate with 4 bytes per pixel, whatever the texture's format: 1024 x 1024 x 1 gives
  // 4194304 bytes, shown as 4.19 MB.
  if (auto* picture = dynamic_cast<Texture*>(&asset))
    return size_t(picture->Width()) * size_t(picture->Height()) * size_t(picture->Depth()) * 4;
  if (auto* mesh = dynamic_cast<Mesh*>(&asset)) return mesh->vertices.size() * sizeof(Vertex) + mesh->triangles.size() * 4;
  size_t bytes = 0;
  if (auto* sound = dynamic_cast<Sound*>(&asset))
    for (const Recording& layer : sound->layers) bytes += layer.samples.size() * sizeof layer.samples[0];
  // Adds up the meshes by renderer, so a mesh that two renderers of the template share counts
  // twice.
  if (auto* object = dynamic_cast<SceneObject*>(&asset))
    for (const Ref<MeshRenderer>& renderer : object->All<MeshRenderer>(Scope::Descendants, Inactive::Include))
      if (renderer->mesh) bytes += BytesOf(*renderer->mesh);
  return bytes;
}

// Lists the assets that were loaded by path, the largest first.
void MemoryDebug::DrawAssets() {
  struct Asset {
    size_t bytes;
    std::string path;
    Ref<Object> object;
  };
  std::vector<Asset> assets;
  size_t bytes = 0;
  // The sum covers only assets whose path contains the search text, which is case-sensitive.
  // Entries without an object are skipped, as their size and class couldn't be read.
  for (auto& [path, object] : Resources::AllLoaded())
    if (object && path.find(search) != path.npos) bytes += assets.emplace_back(BytesOf(*object), path, object).bytes;
  // A stable sort keeps assets of equal size, such as the many possible ones with 0 bytes, in the
  // order in which they were listed, so that rows don't swap places between frames.
  std::ranges::stable_sort(assets, std::greater(), &Asset::bytes);
  TextField("Search", search);
  ImGui::Text("%zu assets, %.1f MB", assets.size(), double(bytes) / 1e6);
  ImGui::BeginChild("assets", ImVec2(ImGui::GetFontSize() * 34, ImGui::GetFontSize() * 20));
  // Only remembers the asset while the rows are drawn, as the text after the button still needs
  // the object for its class name. It is unloaded after the list.
  Ref<Object> toUnload;
  // Formats only the rows that are scrolled into view, which keeps long lists cheap. This relies
  // on all rows having the same height.
  ImGuiListClipper rows;
  rows.Begin(int(assets.size()));
  while (rows.Step())
    for (int i = rows.DisplayStart; i < rows.DisplayEnd; ++i) {
      const Asset& asset = assets[size_t(i)];
      ImGui::PushID(i);
      if (ImGui::SmallButton("Unload")) toUnload = asset.object;
      ImGui::SameLine();
      ImGui::Text("%6.2f MB  %s  %s", double(asset.bytes) / 1e6, ClassName(typeid(*asset.object)).c_str(), asset.path.c_str());
      ImGui::PopID();
    }
  ImGui::EndChild();
  if (toUnload) Resources::Unload(toUnload);
}

void MemoryDebug::Draw() {
  if (BeginOverlay("memory", ImVec2(1, 0), /*extraFlags=*/0)) {
    ImGui::Text("%.1f MB in use", MegabytesInUse());
    if (ImGui::Button("Unload Assets")) Resources::UnloadUnused();
    ImGui::SameLine();
    if (ImGui::Button("Destroy Everything")) StartRoutine(DestroyAll());
    ImGui::SameLine();
    if (ImGui::Button("Restart the game")) StartRoutine(CleanMemory());
    for (const EnumName& name : EnumNames<Page>::All()) {
      // The page with value 0 starts a new line, and the others follow beside it.
      if (name.value) ImGui::SameLine();
      if (ImGui::RadioButton(std::string(name.name).c_str(), int(page) == name.value)) page = Page(name.value);
    }
    if (page == Page::Objects) DrawObjects();
    else if (page == Page::Assets) DrawAssets();
    else {
      std::map<std::string, int> countsByClass;
      // Dereferencing makes typeid return the class of the actual object, so components are
      // counted by their derived class rather than all as Component.
      for (const Ref<Component>& component : SceneObject::AllInScenes<Component>(engine::Inactive::Include))
        ++countsByClass[ClassName(typeid(*component))];
      ListCounts(countsByClass);
    }
  }
  ImGui::End();
}

// ---- marks in the world

using Norv::Extensions::ExtensionsGizmos;
static std::vector<std::pair<double, ExtensionsGizmos::Line>> lines;  // with the real time at which each disappears

void GizmoOverlay::AtEnable() {
  DeveloperPanel::AtEnable();
  // The hook and the list are shared by the whole program, so this works for one overlay at a
  // time: disabling any of them ends the collection for all.
  ExtensionsGizmos::Show = [](const ExtensionsGizmos::Line& line) { lines.push_back({Clock::realTime + line.duration, line}); };
}
void GizmoOverlay::AtDisable() {
  DeveloperPanel::AtDisable();
  // Without the hook, no lines are collected while nothing draws and removes them; the list would
  // otherwise keep growing.
  ExtensionsGizmos::Show = nullptr;
  lines.clear();
}
void GizmoOverlay::Draw() {
  const DebugDraw debugDraw;
  for (auto& [endTime, line] : lines)
    debugDraw.Line(line.from, line.to, ImGui::ColorConvertFloat4ToU32({line.color.r, line.color.g, line.color.b, line.color.a}));
  // Removes lines only after drawing, so that even a duration of 0 is seen once: added at 12 s, it
  // ends at 12 s, is drawn and then erased. One of 2 s stays until 14 s.
  std::erase_if(lines, [](auto& line) { return line.first <= Clock::realTime; });
}

// ---- network

std::string BenchmarkClient::IP() { return Settings::GetText("benchmark_ip", "127.0.0.1"); }
void BenchmarkClient::SetIP(const std::string& address) { Settings::SetText("benchmark_ip", address); }

void BenchmarkClient::SendString(const std::string& message) {
  sockaddr_in address{.sin_family = AF_INET, .sin_port = htons(port), .sin_addr = {}, .sin_zero = {}};
  // Accepts only a numeric IPv4 address, no host name, and reports anything else before a socket
  // is opened.
  if (inet_pton(AF_INET, IP().c_str(), &address.sin_addr) != 1) return LogError("benchmark_ip isn't a valid address: " + IP());
  const int client = socket(AF_INET, SOCK_DGRAM | SOCK_CLOEXEC, 0);
  // If there is no socket, sendto is skipped and errno still tells why. UDP has no
  // acknowledgement, so success here doesn't mean that the message arrived.
  if (client < 0 || sendto(client, message.data(), message.size(), 0, reinterpret_cast<sockaddr*>(&address), sizeof address) < 0)
    LogError("Can't send to " + IP() + ": " + std::strerror(errno));
  // Closes after the log, as close could overwrite errno.
  if (client >= 0) close(client);
}

void BenchmarkClient::Draw() {
  if (BeginOverlay("benchmark", ImVec2(0, .5f), /*extraFlags=*/0)) {
    std::string ip = IP();
    ImGui::SetNextItemWidth(ImGui::GetFontSize() * 9);
    if (TextField("UDP 8051", ip)) SetIP(ip);
  }
  ImGui::End();
  // Counts outside the window's condition, so messages are also sent while its contents are
  // hidden.
  ++frames;
  if (frames < 120) return;
  char line[96];
  // The rate is the mean since the last message: 120 frames in 2 s give 60. The lower limit of 1
  // ms prevents a division by zero if the clock hasn't advanced.
  std::snprintf(line, sizeof line, "FPS %.1f REN %.1f MEM %.1f", frames / std::max(Clock::realTime - lastMessageTime, .001),
      Display::LastCounts().drawMilliseconds, MegabytesInUse());
  SendString(line);
  frames = 0;
  lastMessageTime = Clock::realTime;
}

// ---- the option

template <class T> static void AddReadout() {
  Ref<SceneObject> object = SceneObject::Create("Readout");
  // Keeps the readout when another scene is loaded, as when MemoryDebug restarts the game.
  object->KeepAcrossScenes();
  object->Add<T>();
}
// Each template instance has the same plain signature, so one table can hold them all. A new
// readout needs an entry here, and its name in the option's help.
static constexpr std::pair<std::string_view, void (*)()> readouts[] = {{"fps", &AddReadout<PerformanceReadout>},
    {"touches", &AddReadout<TouchInputDebugInfo>}, {"renderers", &AddReadout<VisibleRenderers>},
    {"memory", &AddReadout<MemoryDebug>}, {"marks", &AddReadout<GizmoOverlay>}, {"benchmark", &AddReadout<BenchmarkClient>}};

static std::vector<void (*)()> requested;  // added once the world exists
static const Option readout("readout", "NAME",
    "shows measurements over the game: fps, memory, renderers, touches or marks;\n"
    "benchmark sends them to another computer",
    [](const std::string& name) {
      // Only queues the function, since objects can't be created yet when options are read. An
      // unknown name throws instead of being ignored.
      const auto found = std::ranges::find(readouts, std::string_view(name), &std::pair<std::string_view, void (*)()>::first);
      if (found == std::end(readouts)) throw std::invalid_argument("unknown readout: " + name);
      requested.push_back(found->second);
    });
static const EveryFrame show([] {
  // Empties the list before the calls, so that each request is carried out once, although this
  // runs in every frame.
  for (auto* call : std::exchange(requested, {})) call();
});
