#include "host/time.h"
Time::Time(App& app) : m_App(app) { (void)m_App; }
void Time::RunDue() {}
