#pragma once

// The handlers of the server's messages that switch triggers and drop pickups.
void InstallKindHandlers();
