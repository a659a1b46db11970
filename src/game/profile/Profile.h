#pragma once

// Shortcuts to the most used parts of the player's profile, defined in UserData.cpp. Include the header of the part, too, since the
// classes are only declared here.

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
