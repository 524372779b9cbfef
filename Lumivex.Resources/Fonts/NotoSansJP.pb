languages: "ja_Jpan"
