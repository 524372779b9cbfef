languages: "zh_Hant"
