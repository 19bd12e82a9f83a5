#pragma once

// What a smith can do with a sword beside refining and washing it, in a frame over the factory.
void ShowSmithy(double sword);
