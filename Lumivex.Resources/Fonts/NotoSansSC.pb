languages: "zh_Hans"
