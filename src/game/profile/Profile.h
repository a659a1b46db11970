#pragma once

// Short names for the parts of the player's profile that the game asks most. Whoever uses one includes its header too.

class UserCaseData;
class UserGarageData;
class UserMissionsData;
class UserProgressData;
class UserTutorialData;

UserCaseData& Cases();
UserGarageData& Garage();
UserMissionsData& Missions();
UserProgressData& Progress();
UserTutorialData& Tutorials();
