#include "host/http.h"
struct Http::Transfers {};
Http::Http(App&, Files&) {}
Http::~Http() = default;
void Http::Poll() {}
