#pragma once

void ForgetSpying();  // the hero has left the guild that it was about
