#pragma once
#include "engine/core/Pointers.h"
#include "engine/interface/Graphics.h"

class DCar;
class DCase;
using engine::Row;

// One way to a car that the player doesn't have yet. Its sign turns in when it is another one than before.
class CarUnlockInfo : public engine::Component {
 public:
  void AtEnable() override {
    if (mPlayAnimOnEnable) PlayAnimation();
  }

 protected:
  void PlayAnimation();  // or when it is shown
  bool mPlayAnimOnEnable = false;
};

class CarLevelUnlockInfo : public CarUnlockInfo {  // the garage level at which the car comes
 public:
  void Bind(Row<DCar> data);
  void Declare(engine::Declaration& d) override;

 private:
  engine::Ref<engine::TextLabel> m_LevelText;
  int mCurrentUnlockLevel = 0;
};

class CarLeagueInfo : public CarUnlockInfo {  // the league of versus races
 public:
  void Bind(Row<DCar> carData);
  void AtDestruction() override { DropIcon(); }
  void Declare(engine::Declaration& d) override;

 private:
  void DropIcon();
  engine::Ref<engine::RawImage> leagueIcon;
  int leagueIndex = 0;
};

class CarCaseInfo : public engine::Component {  // the case that may hold it
 public:
  void Bind(Row<DCase> dCase);
  void Declare(engine::Declaration& d) override;

 private:
  engine::Ref<engine::RawImage> m_CaseImage;
  engine::Ref<engine::TextLabel> m_NameText;
};

// All ways, of which the garage shows the one that is next.
class CarUnlockInfoElements : public engine::Component {
 public:
  void Show(Row<DCar> car, bool isOnLoan);
  void HideAll();
  void Declare(engine::Declaration& d) override;

 private:
  engine::Ref<engine::SceneObject> CarNotFound, HeroCar;
  engine::Ref<CarLevelUnlockInfo> LevelUnlock;
  engine::Ref<CarCaseInfo> CaseUnlock;
  engine::Ref<CarLeagueInfo> LeagueUnlock;
};
