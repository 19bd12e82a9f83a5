#pragma once

// A further day of logging in is about to be counted, which is too late for what is over.
struct LoginDayComes {};
