#pragma once

// Reports the course of a race to analytics. The race controller calls these functions; all of them report the current race.
struct RaceAnalytics {
  static void LogStart();
  static void LogPause(const char* action);  // "Pause" or "Resume"
  static void LogPlayerCrash();
  static void LogWin();
  static void LogLoss();
};
