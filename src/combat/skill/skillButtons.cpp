/*
 * Fetches the button module from the current client on each call.
 */
#include "combat/skill/skillButtons.h"

#include "base/client.h"

SkillButtons& skillButtons() { return Client::Current().Get<SkillButtons>(); }
