#pragma once
#include <string>
#include "core/MonoSingleton.h"
#include "engine/core/Routine.h"
#include "engine/core/Scene.h"

// Sets up what the game needs for the whole run, and exists until its end. Reacts when the player leaves the game and returns.
// Every few seconds outside races, it keeps the session with the server alive, and signs in to the back end if necessary.
class Main : public MonoSingleton<Main> {
 public:
  // ---- set-up
  static void CreateExternalDirectories();         // creates folders for pictures and ghosts in the player's data folder
  static void RemoveProblematicThumbnailFiles();   // once per installation: deletes truncated pictures of cars
  static void InitAnalyticsAndDebuggingSystems();  // applies the player's age and consent; called again when either has changed
  static int GetSDKLevel();                        // API level of Android that the rules for the graphics quality assume

  // ---- leaving the game
  // Opens a page in the player's browser; no-op for "". Addresses that begin with / are pages of the game server.
  static void OpenExternalURL(const std::string& url);
  static void OpenHelpShift(const std::string& article = "");  // opens customer support; "": its start page
  static void QuitApp(bool showQuitPopup = true);              // showQuitPopup: asks for confirmation

  void AtFirstFrame() override;
  void EachFrame() override;
  void AtFocus(bool hasFocus) override;

 protected:
  void OnAwake() override;
  void OnDestroyed() override {}

 private:
  static constexpr int CheckAfterFrames = 420;      // 7 s at 60 frames per second, 14 s in menus with 30
  static constexpr float keepAliveAfter = 30 * 60;  // s without a successful call
  static void KeepSessionAlive();
  int framesSinceCheck = 0;
};
