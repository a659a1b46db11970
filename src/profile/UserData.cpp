#include "profile/UserData.h"

UserData::UserData() = default;
UserData::~UserData() = default;
