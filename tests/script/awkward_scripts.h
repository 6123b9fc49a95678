// Scripts that run, and that a careless writer would damage.
#pragma once

#include <string>
#include <vector>

inline const std::vector<std::string> awkwardScripts = {
    "Form F {\r\n\tX=10 /* left */ ;\r\n\tWidth = 200; /* wide */\r\n\t/* about a */\r\n\tLabel a;\r\n"
    "\tLabel p, q;\r\n\tLabel A1, /* b */ B1,\r\n\t\tC1 { Y = 4; }\r\n\tLabel r, s = \"é\";\r\n"
    "\tif (1) { X = X; } else if (0) { Width; Height; } else Y;\r\n\tButton 押す { Title = \"表\"; "
    "}\r\n}\r\n",

    "#encoding \"utf-8\"\nNumber base = 4;\nForm F {\n  Label sum = base + 1;\n  xmlDocument d << xml <<-<a "
    "b=\"}\">{</a>->>;\n"
    "  Record it[] { String t; }\n  it << csv (t) {\n\"x\n};\n  do base; while (0);\n  try { base; } catch "
    "(e) { }\n"
    "  Label:Number n = -5 { }\n  Function f(a, b) { return \"}\"; }\n  { Label inner; }\n}",

    "Form F{Label a;Label b[2]{X=1;}Number c[]<<{\n1\n2\n};for(var i=0;i<2;i++)if(i){i;}else{i;}Label z=1;}"
    "\x1a Label tail; {",
};
