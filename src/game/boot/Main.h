#pragma once
#include "core/MonoSingleton.h"
#include "engine/core/Routine.h"
#include "engine/core/Scene.h"

// The component that sets up what the whole run needs, and stays for all of it. Every few seconds outside of races it keeps the
// session with the server alive.
class Main : public MonoSingleton<Main> {
 public:
  static int GetSDKLevel();                               // of the phone's system that this machine stands for
  static void CreateExternalDirectories();                // for pictures and ghosts, in the player's data folder
  static void RemoveProblematicThumbnailFiles();          // once: pictures of cars that were cut short
  static void OpenExternalURL(const std::string& url);    // in the player's browser; nothing for ""
  static void OpenHelpShift(const std::string& article);  // the customer support; "": its first page
  static void QuitApp(bool showQuitPopup);                // asks first
  static void InitAnalyticsAndDebuggingSystems();  // by what the player's age and consent allow: again after either has changed

  void AtFirstFrame() override;
  void EachFrame() override;
  void AtFocus(bool has) override;

 protected:
  void OnAwake() override;
  void OnDestroyed() override {}

 private:
  static constexpr int CheckAfterFrames = 420;
  static constexpr float keepAliveAfter = 30 * 60;  // s without a successful call
  static void KeepSessionAlive();
  int lastCallTick = 0;  // frames since the last check
};
