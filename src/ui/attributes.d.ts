declare module "vue" {
  /** What every component hands on to its root element. */
  interface AllowedComponentProps {
    id?: string;
    inert?: boolean;
    tabindex?: number;
    onClick?: (event: MouseEvent) => void;
  }
  interface InputHTMLAttributes {
    "data-number"?: boolean;
  }
}

export {};
