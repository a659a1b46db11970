#include "engine/interface/DeveloperPanel.h"
#include <SDL2/SDL_clipboard.h>
#include <imgui/imgui.h>
#include <imgui/imgui_internal.h>
#include "engine/core/Frame.h"
#include "engine/core/LiveInstances.h"
#include "engine/input/Input.h"
#include "engine/interface/PanelOverlay.h"
#include "engine/window/Screen.h"

namespace engine {

// ---- input

static constexpr std::pair<ImGuiKey, Key> panelKeys[] = {
    {ImGuiKey_Tab, Key::Tab},
    {ImGuiKey_LeftArrow, Key::Left},
    {ImGuiKey_RightArrow, Key::Right},
    {ImGuiKey_UpArrow, Key::Up},
    {ImGuiKey_DownArrow, Key::Down},
    {ImGuiKey_Delete, Key::Delete},
    {ImGuiKey_Backspace, Key::Backspace},
    {ImGuiKey_Enter, Key::Return},
    {ImGuiKey_Escape, Key::Escape},
    {ImGuiKey_A, Key::A},
    {ImGuiKey_C, Key::C},
    {ImGuiKey_V, Key::V},
    {ImGuiKey_X, Key::X},
    {ImGuiKey_Z, Key::Z},
};

static void PassKeys(ImGuiIO& io) {
#if IMGUI_VERSION_NUM < 18700  // Debian 12's version keeps a table from its keys to ours
  for (auto [theirs, ours] : panelKeys) {
    io.KeyMap[theirs] = int(ours);
    io.KeysDown[int(ours)] = Input::IsHeld(ours);
  }
  io.KeyCtrl = Input::IsHeld(Key::Control);
  io.KeyShift = Input::IsHeld(Key::Shift);
  io.KeyAlt = Input::IsHeld(Key::Alt);
#else
  for (auto [theirs, ours] : panelKeys) io.AddKeyEvent(theirs, Input::IsHeld(ours));
  io.AddKeyEvent(ImGuiMod_Ctrl, Input::IsHeld(Key::Control));
  io.AddKeyEvent(ImGuiMod_Shift, Input::IsHeld(Key::Shift));
  io.AddKeyEvent(ImGuiMod_Alt, Input::IsHeld(Key::Alt));
#endif
}

static void PassInput(ImGuiIO& io) {
  io.DisplaySize = ImVec2(float(Screen::Width()), float(Screen::Height()));
  constexpr float usualSize = 640;  // pixels of a screen's shorter side; text is enlarged on larger screens
  io.FontGlobalScale = std::max(1.f, std::min(io.DisplaySize.x, io.DisplaySize.y) / usualSize);
  io.DeltaTime = std::max(Clock::realDelta, .001f);  // ImGui doesn't accept 0

  const Vector2 mouse = Input::MousePosition();
  io.MousePos = ImVec2(mouse.x, io.DisplaySize.y - mouse.y);
  for (int button = 0; button < 3; ++button) io.MouseDown[button] = Input::IsMouseHeld(button);
  io.MouseWheel = Input::Scroll().y;
  PassKeys(io);
  io.AddInputCharactersUTF8(std::string(Input::Typed()).c_str());
}

// ---- once a frame

// Closes windows that a panel has left open because it threw an exception.
static void CloseWindows() {
#if IMGUI_VERSION_NUM < 19130  // before version 1.91.3, which has replaced this function
  ImGui::ErrorCheckEndFrameRecover(nullptr);
#else
  ImGui::GetIO().ConfigErrorRecoveryEnableAssert = false;
  ImGui::ErrorRecoveryTryToRecoverState(&ImGui::GetCurrentContext()->StackSizesInNewFrame);
#endif
}

static void DrawPanels() {
  PassInput(ImGui::GetIO());
  ImGui::NewFrame();
  const std::vector<DeveloperPanel*>& enabledPanels = LiveInstances<DeveloperPanel>();
  for (DeveloperPanel* panel : std::vector(enabledPanels)) {
    const bool isStillEnabled = std::ranges::count(enabledPanels, panel);  // an earlier panel may have disabled it
    if (!isStillEnabled) continue;
    try {
      panel->Draw();
    } catch (...) {
      ReportException(panel);
    }
    CloseWindows();
  }
  ImGui::Render();
}

static void (*dispatchToCanvases)();  // the function that Input called before the first panel was enabled

// Input calls this once per frame. The canvases only get pointer input that no window of a panel takes.
static void DispatchToPanelsAndCanvases() {
  const bool hasPanels = !LiveInstances<DeveloperPanel>().empty();
  if (hasPanels) DrawPanels();
  const bool isTakenByPanel = hasPanels && ImGui::GetIO().WantCaptureMouse;
  if (dispatchToCanvases && !isTakenByPanel) dispatchToCanvases();
}

// ---- start

static void StartImGui() {
  ImGui::CreateContext();
  ImGui::GetStyle().WindowRounding = 4;
  ImGui::GetStyle().FrameRounding = 3;
  ImGuiIO& io = ImGui::GetIO();
  io.IniFilename = nullptr;  // doesn't store the positions of windows
  io.SetClipboardTextFn = [](void*, const char* text) { SDL_SetClipboardText(text); };
  io.GetClipboardTextFn = [](void*) -> const char* {
    static std::string clipboardText;
    char* text = SDL_GetClipboardText();
    clipboardText = text ? text : "";
    SDL_free(text);
    return clipboardText.c_str();
  };
}

void DeveloperPanel::AtEnable() {
  const bool isFirstPanel = !ImGui::GetCurrentContext();
  if (isFirstPanel) {
    StartImGui();
    new PanelOverlay;  // registers itself; never destroyed, like the list of panels
    dispatchToCanvases = std::exchange(Input::dispatchToInterface, &DispatchToPanelsAndCanvases);
  }
  LiveInstances<DeveloperPanel>().push_back(this);
}
void DeveloperPanel::AtDisable() { std::erase(LiveInstances<DeveloperPanel>(), this); }

}  // namespace engine
