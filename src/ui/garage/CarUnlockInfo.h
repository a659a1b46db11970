#pragma once
#include "engine/core/Pointers.h"
#include "engine/interface/Graphics.h"

class DCar;
class DCase;

// Base of the signs that say what unlocks a car. A sign plays an animation when it changes.
class CarUnlockInfo : public engine::Component {
 public:
  void AtEnable() override {
    if (mPlayAnimOnEnable) PlayAnimation();
  }

 protected:
  void PlayAnimation();            // plays the animation at once, or as soon as the object becomes active
  bool mPlayAnimOnEnable = false;  // the sign has changed while its object was inactive
};

// The garage level that unlocks the car.
class CarLevelUnlockInfo : public CarUnlockInfo {
 public:
  void Bind(engine::Row<DCar> data);
  void Declare(engine::Declaration& d) override;

 private:
  engine::Ref<engine::TextLabel> m_LevelText;
  int mCurrentUnlockLevel = 0;
};

// The league of versus races that unlocks the car.
class CarLeagueInfo : public CarUnlockInfo {
 public:
  void Bind(engine::Row<DCar> carData);
  void AtDestruction() override { UnloadIcon(); }
  void Declare(engine::Declaration& d) override;

 private:
  void UnloadIcon();
  engine::Ref<engine::RawImage> leagueIcon;
  int leagueIndex = 0;
};

// The case that may contain the car. It isn't animated.
class CarCaseInfo : public engine::Component {
 public:
  void Bind(engine::Row<DCase> dCase);
  void Declare(engine::Declaration& d) override;

 private:
  engine::Ref<engine::RawImage> m_CaseImage;
  engine::Ref<engine::TextLabel> m_NameText;
};

// All ways to get a car. Shows the first of them that applies: reach a garage level, reach a league, take part in the event of a
// hero car, open a certain case, or open any case.
class CarUnlockInfoElements : public engine::Component {
 public:
  void Show(engine::Row<DCar> car, bool isOnLoan);  // isOnLoan: leaves out "Find this car in reward cases"
  void HideAll();
  void Declare(engine::Declaration& d) override;

 private:
  // ---- set by the template
  engine::Ref<engine::SceneObject> CarNotFound;  // "Find this car in reward cases"
  engine::Ref<engine::SceneObject> HeroCar;      // "Special Car"
  engine::Ref<CarLevelUnlockInfo> LevelUnlock;
  engine::Ref<CarCaseInfo> CaseUnlock;
  engine::Ref<CarLeagueInfo> LeagueUnlock;
};
