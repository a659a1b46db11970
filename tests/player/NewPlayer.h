#pragma once
#include <cstdint>
#include <functional>
#include <map>
#include <string>
#include <vector>
#include "tests/World.h"

// Simulates a player who has never seen the game. The player looks at the screen and presses what seems to lead on, without knowing
// any element: first what a finger points at, then what is highlighted, then what is large. The player's interest in an element
// decreases with each press, and a little with presses of neighbours in a list. In races the computer drives, until the race waits
// for input.
class NewPlayer {
 public:
  struct PressCount {
    int all = 0;
    int vain = 0;  // presses without a visible effect
  };

  NewPlayer(int width, int height, const char* language) : width(width), height(height), language(language) {}

  static void CopyData(const std::string& folder);  // copies the data of an advanced player; the folder isn't changed
  static void SetClockAhead(int days);              // lets the next launch happen that many days later
  void Launch();                                    // uses the stored data
  void Quit();

  bool PlayUntil(const std::function<bool()>& isDone);  // returns false if nothing leads on any more
  void TapRandomly(double seconds, uint32_t seed);      // taps at random places, and presses the back key
  // Presses anything, also twice or too early. Presses the back key, turns the device and closes the game at random.
  bool PressRandomly(int presses, uint32_t seed);  // returns false if there is nothing left to press
  void HalveBoredom();                             // makes the player more willing to press the same elements again

  enum class Cash { Show, Omit };
  // Returns tutorials, cars, money and points in one line. It changes whenever the player has achieved something.
  static std::string DescribeProgress(Cash shownCash = Cash::Show);
  std::string DescribeScreen() const;  // what can be read and pressed there, and the last presses
  // Counts the presses of PressRandomly, by element.
  const std::map<std::string, PressCount>& RandomPresses() const { return randomPresses; }

  // ---- what a test can change
  std::function<void(double seconds)> runFrame = engine::RunFrame;
  bool isDrivenByTest = false;                               // runFrame drives in races, and not the computer
  std::function<void(const std::string& next)> beforePress;  // called by PlayUntil and TapRandomly
  // The factor by which an experienced player prefers an element: 1 is average. With it, the player also scrolls through lists.
  std::function<float(const std::string& element)> preference;

 private:
  struct Pressable {
    std::string name;       // the object's path and its visible text, such as: UI/Canvas/Home/RaceButton "Race"
    engine::Vector2 point;  // pixels, as is drag
    float appeal;           // how much the player wants to press it at first sight; 1 is plain
    engine::Vector2 drag{0};
  };
  std::string DescribePresses() const;
  std::vector<Pressable> FindPressables() const;
  static void AddControls(std::vector<Pressable>& elements);
  static void AddLists(std::vector<Pressable>& elements);
  static void AddRaceGestures(std::vector<Pressable>& elements);
  float Interest(const Pressable& element) const;  // the appeal, which decreases with each press

  void RunFor(double seconds) const;
  // Returns whether a race seems to wait for the player. isRunning: the cars are driving; raceTime: s of game time in the last
  // second, since races slow down while they wait
  bool IsRaceWaiting(bool isRunning, double raceTime) const;
  // Lets the computer drive while a race needs no input. Returns false if there may be something to press, in a race or a menu.
  bool LetCarDrive(double raceTime) const;
  // Lets the game run for this time, and returns what can be pressed then. Counts how often in a row there was nothing.
  std::vector<Pressable> LookForPressables(double seconds);
  void Press(const Pressable& element) const;
  void PressHastily(const Pressable& element, int times) const;
  void RememberPress(const Pressable& element);
  void PressBack() const;
  void LeaveBoringPopup();  // leaves a popup in which nothing leads on, and avoids what opened it
  void RotateDevice();
  void Restart();

  int width;   // pixels
  int height;  // pixels
  const char* const language;
  std::map<std::string, int> pressCounts;  // how often each element was pressed, by its name with and without its text
  std::map<std::string, PressCount> randomPresses;
  std::vector<std::string> pressesSinceProgress;
  std::vector<std::string> allPresses;  // since the start of PlayUntil or PressRandomly
  size_t looksWithoutElements = 0;      // how often in a row there was nothing to press
};
