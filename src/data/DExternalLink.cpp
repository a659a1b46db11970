/*
 * Passes the row's URL on to Main, which opens it.
 */
#include "data/DExternalLink.h"
#include "boot/Main.h"

void DExternalLink::LinkOut() const { Main::OpenExternalURL(URL()); }
