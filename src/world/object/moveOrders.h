#pragma once

// The handlers of the server's messages that place objects and move them.
void InstallMoveHandlers();
